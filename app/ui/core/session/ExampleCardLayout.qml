import QtQuick
import QtQuick.Templates as T
import Tamiro.Core

// A question above its answers. Answers are never out of sight: they get up to 70 % of the height.
Item {
    property alias question: questionFace.content
    property alias spoken: questionFace.spoken
    property alias toCome: questionFace.toCome
    property alias restingPlace: questionFace.restingPlace
    readonly property alias faceHeight: questionFace.height
    default property alias choices: choiceColumn.data

    function takeKey(event) { return questionFace.takeKey(event) }

    CardFace {
        id: questionFace
        restingPlace: 64
        width: parent.width
        height: parent.height - choiceView.height - 12
    }
    Flickable {
        id: choiceView
        y: parent.height - height
        width: parent.width
        height: Math.min(contentHeight, parent.height * 0.7)
        contentHeight: choiceColumn.height
        boundsBehavior: Flickable.StopAtBounds
        interactive: contentHeight > height
        clip: interactive
        T.ScrollBar.vertical: TamiroScrollBar {}

        Column {
            id: choiceColumn
            anchors.horizontalCenter: parent.horizontalCenter
            width: parent.width
            spacing: 8
        }
    }
}
