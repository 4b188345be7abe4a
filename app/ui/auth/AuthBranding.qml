import QtQuick
import Tamiro.Core
import Tamiro.Theme

// The wordmark and what this screen is about.
Column {
    property alias subtitle: text.text

    width: parent.width
    spacing: 12

    Item { // whole pixels, or all below it blurs
        width: parent.width
        height: Math.ceil(logo.height)
        TamiroLogo {
            id: logo
            anchors.horizontalCenter: parent.horizontalCenter
            width: 260
        }
    }
    TamiroParagraph {
        id: text
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        style: Theme.bodyLarge
        color: Theme.mutedText
    }
}
