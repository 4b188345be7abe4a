import QtQuick
import Tamiro.Core
import Tamiro.Idioms
import Tamiro.L10n
import Tamiro.Theme
import Tamiro.Words

// An idiom with the mark of its kind; a click shows how it is read, what it means, and the words it belongs to.
WordExampleCard {
    id: card

    required property var idiom

    sentence: idiom.term
    reading: idiom.reading
    meaning: idiom.meaning
    label: L10n.t("wordDetail.idiomToggle")
    readsAloud: true

    leading: MarkChip {
        mark: card.idiom.type === "yojijukugo" ? "四" : ""
        icon: card.idiom.type === "yojijukugo" ? "" : card.idiom.type === "kotowaza" ? "quote" : "message-2"
    }
    footerText: terms.text && L10n.t("idiomBrowse.linkedWords") + " " + terms.text
    footer: Row {
        visible: card.idiom.linkedTerms.length > 0
        width: parent?.width ?? 0
        topPadding: 4
        spacing: 6

        TamiroIcon {
            id: link
            name: "link"
            size: 16
            color: Theme.mutedText
        }
        TamiroParagraph {
            id: terms
            width: parent.width - link.width - parent.spacing
            text: card.idiom.linkedTerms.join(", ")
            style: Theme.bodySmall
            color: Theme.mutedText
        }
    }
}
