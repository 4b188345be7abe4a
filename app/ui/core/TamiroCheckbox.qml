import QtQuick
import Tamiro.Core
import Tamiro.Theme

// It shows `on` (or `partial`) and reports `clicked`; its owner changes the value.
Pressable {
    id: control

    property bool partial: false

    on: false
    Accessible.checkStateMixed: partial && !on
    implicitWidth: implicitContentWidth + leftPadding + rightPadding
    implicitHeight: Math.max(32, implicitContentHeight + topPadding + bottomPadding)
    leftPadding: 26
    font: Theme.bodyMedium

    CheckMark {
        y: (control.height - height) / 2
        checked: control.on
        partial: control.partial
        opacity: control.enabled ? 1 : 0.4

        FocusRing { control: control; controlRadius: 4 }
    }
    contentItem: Text {
        text: control.text
        textFormat: Text.PlainText
        verticalAlignment: Text.AlignVCenter
        wrapMode: Text.Wrap
        font: control.font
        color: Theme.onSurface
        opacity: control.enabled ? 1 : 0.4
    }
}
