import QtQuick
import Tamiro.Theme

// Keeps a page readable on a wide window: centred, and never wider than 1440.
Rectangle {
    default property alias content: column.data

    color: Theme.surface

    Item {
        id: column
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(parent.width, 1440)
        height: parent.height
    }
}
