import QtQuick
import Tamiro.Core
import Tamiro.Theme

// A fact about the program that leads further: into the browser with an `address`, else wherever `clicked` takes one.
Pressable {
    id: row

    property string value
    property url address
    readonly property bool isExternal: address.toString() !== ""

    width: parent?.width ?? implicitWidth
    implicitWidth: 320
    implicitHeight: 48
    Accessible.name: row.value ? text + ", " + row.value : text
    onClicked: if (isExternal)
        Qt.openUrlExternally(address)

    background: Rectangle {
        anchors { fill: parent; leftMargin: -8; rightMargin: -8 }
        radius: Theme.controlRadius
        color: row.pressed ? Qt.alpha(Theme.onSurface, 0.08) : row.lit ? Qt.alpha(Theme.onSurface, 0.04) : "transparent"
        FocusRing { control: row; distance: -2 }
    }
    TamiroText {
        anchors { left: parent.left; right: value.left; rightMargin: 8; verticalCenter: parent.verticalCenter }
        text: row.text
        color: Theme.mutedText
    }
    TamiroText {
        id: value
        anchors { right: icon.left; rightMargin: 8; verticalCenter: parent.verticalCenter }
        text: row.value
        font.weight: 600
    }
    TamiroIcon {
        id: icon
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        name: row.isExternal ? "external-link" : "chevron-right"
        size: 16
    }
}
