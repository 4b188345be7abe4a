import QtQuick
import Tamiro.Core
import Tamiro.Theme

// Keeps a page readable on a wide window: centred, and never wider than 1440. Beside it, the wheel scrolls it, too.
Rectangle {
    default property alias content: column.data

    color: Theme.surface

    WheelBeside {
        anchors.fill: parent
        page: column
    }
    Item {
        id: column
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(parent.width, 1440)
        height: parent.height
    }
}
