import QtQuick
import Tamiro.Core
import Tamiro.Theme

// A fact about the account, under its name.
Column {
    property alias label: label.text
    property alias value: value.text
    property alias iconName: icon.name

    width: parent.width
    spacing: 4

    TamiroText {
        id: label
        width: parent.width
        style: Theme.bodySmall
        color: Theme.mutedText
    }
    Row {
        width: parent.width
        spacing: 6

        TamiroIcon {
            id: icon
            anchors.verticalCenter: parent.verticalCenter
            visible: name
            size: 15
        }
        TamiroText {
            id: value
            width: parent.width - x
            style: Theme.titleSmall
        }
    }
}
