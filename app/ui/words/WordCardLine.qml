import QtQuick
import Tamiro.Core
import Tamiro.Theme
import Tamiro.Words

// A line that unfolds when it is shown.
Item {
    id: line

    property bool shown: false
    property real unfolded: shown ? 1 : 0
    property string text
    property alias style: label.style
    property alias color: label.color

    implicitHeight: text ? label.height * unfolded : 0
    clip: unfolded < 1
    visible: unfolded > 0
    Behavior on unfolded {
        enabled: !Theme.reducedMotion && line.parent.visible // or a card that is reused would still fold in view
        NumberAnimation { duration: 200; easing.type: Easing.OutCubic }
    }

    TamiroText {
        id: label
        text: line.unfolded > 0 ? line.text : "" // a list has many lines that nobody unfolds
        width: parent.width
        topPadding: 2
        wrapMode: Text.Wrap
        joinsLines: true
        maximumLineCount: 2
        opacity: line.unfolded
    }
}
