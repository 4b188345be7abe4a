import QtQuick
import QtQuick.Templates as T
import Tamiro.Core
import Tamiro.Theme

// It shows `checked` (or `partial`) and reports `clicked`; its owner changes the value.
T.CheckBox {
    id: control

    property bool partial: false

    nextCheckState: () => checkState
    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()
    implicitWidth: implicitContentWidth + leftPadding + rightPadding
    implicitHeight: Math.max(32, implicitContentHeight + topPadding + bottomPadding)
    leftPadding: 26
    font: Theme.bodyMedium

    indicator: CheckMark {
        y: (control.height - height) / 2
        checked: control.checked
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
