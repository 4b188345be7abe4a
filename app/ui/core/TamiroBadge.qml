import QtQuick
import Tamiro.Core
import Tamiro.Theme

// A short remark on something in a row.
Rectangle {
    property alias label: text.text

    implicitWidth: text.implicitWidth + 10
    implicitHeight: text.font.pixelSize + 6
    radius: 4
    color: Theme.secondary
    border.width: 1
    border.color: Theme.outline

    TamiroText {
        id: text
        anchors.centerIn: parent
        style: Theme.labelSmall
        font.weight: 700
        color: Theme.onSecondary
    }
}
