import QtQuick
import Tamiro.Basics
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// A grammar point in a list.
CardButton {
    id: card

    required property var point // a GrammarListItemResponse

    implicitHeight: texts.height + 28
    text: [title.text, summary.text].filter(Boolean).join(", ")

    Column {
        id: texts
        x: 16
        y: 14
        width: card.width - 32
        spacing: 4

        TamiroText {
            id: title
            width: parent.width
            wrapMode: Text.Wrap
            text: Grammar.title(card.point.title, card.point.titleKo, L10n.language)
            style: Theme.titleSmall
        }
        TamiroText {
            id: summary
            width: parent.width
            visible: text
            wrapMode: Text.Wrap
            maximumLineCount: 2
            text: Grammar.localized(card.point.shortExplanation, card.point.shortExplanationKo, L10n.language)
            style: Theme.bodySmall
            color: Theme.mutedText
        }
    }
}
