import QtQuick
import Tamiro.Core

// Lies over a button while its action runs: shows a spinner and keeps the pointer away.
MouseArea {
    required property TamiroButton button

    anchors.fill: button
    visible: button.loading

    ButtonSpinner {
        anchors.centerIn: parent
        size: parent.button.isIcon ? parent.button.icon.width : 20
        color: parent.button.ink
    }
}
