import QtQuick
import Tamiro.Core
import Tamiro.Theme

// Lies over a page while it does something that nothing may disturb: takes all clicks and keys that don't lead back.
FocusScope {
    required property bool active
    property Item before // who had the focus

    anchors.fill: parent
    z: 1
    visible: active
    Keys.onPressed: event => {
        const isAltLeft = event.key === Qt.Key_Left && event.modifiers === Qt.AltModifier;
        event.accepted = !isAltLeft && event.key !== Qt.Key_Escape && event.key !== Qt.Key_Back;
    }
    onActiveChanged: {
        if (active) {
            before = Window.activeFocusItem;
            forceActiveFocus();
        }
        giveBack();
    }
    onActiveFocusChanged: giveBack() // a sheet that came meanwhile returns it

    function giveBack() {
        if (active || !activeFocus)
            return;
        focus = false; // else it would get what its page gets
        (before?.visible ? before : parent).forceActiveFocus(); // the page may be open anew
    }

    MouseArea {
        anchors.fill: parent
        acceptedButtons: Qt.AllButtons & ~Qt.BackButton
        hoverEnabled: true
        onWheel: wheel => wheel.accepted = true

        Rectangle {
            anchors.fill: parent
            color: Qt.alpha(Theme.surface, 0.6)
        }
        Rectangle {
            anchors.centerIn: parent
            width: 64
            height: 64
            radius: Theme.cardRadius
            color: Theme.cardBackground
            border.color: Theme.outline

            ButtonSpinner {
                anchors.centerIn: parent
                size: 20
                color: Theme.accent
            }
        }
    }
}
