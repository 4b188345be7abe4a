import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// What the learner has noted about a word. It hides with the meaning, which it may give away, and stays as high.
Column {
    id: block

    property string notes
    property bool revealed: true

    spacing: 12

    SectionOverline { text: L10n.t("wordForm.notes") }
    Item {
        width: parent.width
        height: text.height

        TamiroParagraph {
            id: text
            objectName: "word-detail-notes"
            width: parent.width
            visible: block.revealed
            text: block.notes
        }
        TamiroText {
            visible: !block.revealed
            text: "•••"
            color: Theme.mutedText
            Accessible.ignored: true
        }
    }
}
