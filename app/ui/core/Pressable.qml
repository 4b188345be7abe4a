import QtQuick
import QtQuick.Templates as T
import Tamiro.Core

// The base of everything of our own that is pressed: Enter and a screen reader do what the pointer does. `text` says
// all that matters of what it shows.
T.AbstractButton {
    id: control

    property var on // true or false of what is switched on and off; its owner changes that
    readonly property bool lit: enabled && hovered // what can't be pressed doesn't answer the pointer

    checkable: on !== undefined
    checked: on === true
    onClicked: if (checkable)
        checked = Qt.binding(() => on === true) // the owner decides, not the click
    Keys.onPressed: event => Kit.takePress(control, event)
    Keys.onReleased: event => Kit.takeRelease(control, event)

    // Qt announces these two and leaves them to us.
    function accessiblePressAction() { if (enabled) clicked() }
    function accessibleToggleAction() { accessiblePressAction() }
}
