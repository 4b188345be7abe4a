import QtQuick
import Tamiro.Core

// Stands while the session is being restored. Dark in both themes, as the program's first picture.
Rectangle {
    color: "#0a0a0a"

    Column {
        anchors.centerIn: parent
        spacing: 24

        TamiroLogo {
            width: 260
            dark: true
        }
        ButtonSpinner {
            anchors.horizontalCenter: parent.horizontalCenter
            color: "white"
        }
    }
}
