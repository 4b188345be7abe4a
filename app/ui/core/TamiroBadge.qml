import QtQuick
import Tamiro.Core
import Tamiro.Theme

// A short remark on something in a row, after an icon if it is given one.
Rectangle {
    id: badge

    property alias label: text.text
    property alias icon: sign.name
    property real maximumWidth: Infinity

    implicitWidth: Math.min(maximumWidth, text.implicitWidth + text.x + 5)
    implicitHeight: text.font.pixelSize + 6
    radius: 4
    color: Theme.secondary
    border.width: 1
    border.color: Theme.outline

    TamiroIcon {
        id: sign
        x: 5
        anchors.verticalCenter: parent.verticalCenter
        visible: name
        size: text.font.pixelSize + 1
        color: Theme.onSecondary
    }
    TamiroText {
        id: text
        x: sign.visible ? sign.x + sign.width + 3 : 5
        width: badge.width - x - 5
        anchors.verticalCenter: parent.verticalCenter
        style: Theme.labelSmall
        font.weight: 700
        color: Theme.onSecondary
    }
}
