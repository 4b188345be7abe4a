import QtQuick
import Tamiro.Quiz
import Tamiro.Theme

// What can be done with the card above.
Item {
    default property alias content: column.data

    implicitWidth: 360
    implicitHeight: Math.max(104, column.height + 29) // mostly the same: the card above stays as it is

    Rectangle {
        width: parent.width
        height: 1
        color: Theme.outline
    }
    Column {
        id: column
        anchors.horizontalCenter: parent.horizontalCenter
        y: (parent.height + 1 - height) / 2
        width: Math.min(parent.width - 40, 680)
        spacing: 12
    }
}
