import QtQuick
import Tamiro.Core
import Tamiro.Theme

// Shows which control the keyboard is on. It belongs into a control, whose corners it follows.
Rectangle {
    property Item control: parent
    property real controlRadius: Theme.controlRadius
    property int distance: 2

    anchors.fill: parent
    anchors.margins: -distance - border.width
    visible: control.visualFocus
    radius: controlRadius + distance + border.width
    color: "transparent"
    border.width: 2
    border.color: Theme.accent
}
