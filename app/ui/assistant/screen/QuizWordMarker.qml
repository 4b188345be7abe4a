import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// From here on, the questions are about this word of the quiz.
Item {
    id: marker

    property string term

    implicitHeight: label.height + 16

    Rectangle {
        anchors { left: parent.left; right: label.left; rightMargin: 12; verticalCenter: parent.verticalCenter }
        height: 1
        color: Theme.outline
    }
    TamiroText {
        id: label
        anchors.centerIn: parent
        width: Math.min(implicitWidth, marker.width - 80)
        text: L10n.t("assistant.quizWordMarker", { term: marker.term })
        style: Theme.bodySmall
        color: Theme.mutedText
    }
    Rectangle {
        anchors { left: label.right; leftMargin: 12; right: parent.right; verticalCenter: parent.verticalCenter }
        height: 1
        color: Theme.outline
    }
}
