import QtQuick
import Tamiro.Core
import Tamiro.Theme

// A tile that leads to another page.
Pressable {
    id: row

    property string title

    width: parent?.width ?? implicitWidth
    implicitWidth: 320
    implicitHeight: Math.max(50, titleText.implicitHeight + 32)
    opacity: enabled ? 1 : 0.5
    text: title

    background: Rectangle {
        radius: Theme.cardRadius
        color: row.lit ? Qt.tint(Theme.raisedFill, Qt.alpha(Theme.onSurface, 0.05)) : Theme.raisedFill
        FocusRing { control: row; controlRadius: Theme.cardRadius }
    }
    TamiroIcon {
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        name: row.icon.name
        color: Theme.accent
    }
    TamiroText {
        id: titleText
        x: 46
        width: chevron.x - x - 8
        anchors.verticalCenter: parent.verticalCenter
        text: row.title
        style: Theme.titleSmall
        wrapMode: Text.Wrap
    }
    TamiroIcon {
        id: chevron
        x: row.width - width - 16
        anchors.verticalCenter: parent.verticalCenter
        name: "chevron-right"
    }
}
