import QtQuick
import QtQuick.Templates as T
import Tamiro.Core
import Tamiro.Theme

// It shows `checked` and reports `clicked`; its owner changes the value.
T.CheckBox {
    id: control

    nextCheckState: () => checkState
    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()
    implicitWidth: 44
    implicitHeight: 26
    opacity: enabled ? 1 : 0.4

    background: Rectangle {
        radius: height / 2
        color: control.checked ? Theme.primary : control.enabled && control.hovered ? Theme.outline : Theme.raisedFill
        border.width: 1
        border.color: control.checked ? Theme.primary : Theme.strongBorder

        Rectangle {
            x: control.checked ? parent.width - width - 4 : 4
            anchors.verticalCenter: parent.verticalCenter
            width: 18
            height: 18
            radius: 9
            color: control.checked ? Theme.onPrimary : Theme.mutedText

            Behavior on x {
                enabled: !Theme.reducedMotion
                NumberAnimation { duration: 120; easing.type: Easing.OutCubic }
            }
        }
        FocusRing { control: control; controlRadius: parent.height / 2 }
    }
}
