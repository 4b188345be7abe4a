import QtQuick
import QtQuick.Templates as T

// The base of everything of our own that is pressed: Enter does what the space bar and the pointer do.
T.AbstractButton {
    readonly property bool lit: enabled && hovered // what can't be pressed doesn't answer the pointer

    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()
}
