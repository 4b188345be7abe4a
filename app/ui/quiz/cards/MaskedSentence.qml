import QtQuick
import Tamiro.Quiz
import Tamiro.Theme
import Tamiro.Words

// A sentence with a blank, "____", that shows the answer once there is one.
KanjiText {
    id: masked

    property string answer

    style: Theme.weighted(Theme.headlineSmall, 600)
    horizontalAlignment: Text.AlignHCenter
    blankMarker: "____"
    blank: Item {
        objectName: "quiz-example-blank"
        width: word.width + 8
        height: Math.round(masked.style.pixelSize * 1.25) // of a line, without the air below it

        KanjiText {
            id: word
            anchors.horizontalCenter: parent.horizontalCenter
            y: Math.round(masked.style.pixelSize * 0.1) // on the line of the text around it
            width: masked.answer ? implicitWidth : masked.style.pixelSize * 3
            height: implicitHeight
            text: masked.answer
            style: masked.style
            color: Theme.accent
        }
        Rectangle {
            y: parent.height - height
            width: parent.width
            height: 2
            radius: 1
            color: masked.answer ? Theme.accent : Theme.mutedText
        }
    }
}
