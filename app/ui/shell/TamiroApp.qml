import QtQuick
import Tamiro.Core
import Tamiro.Shell
import Tamiro.Theme

// The root of the main window: the routed screens, and over them whatever they show on top.
Rectangle {
    color: Theme.surface

    DismissKeyboardOnTap {
        anchors.fill: parent
        RouterView {
            anchors.fill: parent
            focus: true
        }
    }
    OverlayHost {
        anchors.fill: parent
    }
}
