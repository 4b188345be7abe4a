import QtQuick
import Tamiro.Core
import Tamiro.Theme

// The one or two main buttons at the bottom of a page, as in ActionPair. The line above them spans the page, the buttons
// stay under its column.
Item {
    property alias primary: pair.primary
    property alias secondary: pair.secondary
    property real columnWidth: width

    implicitWidth: 360
    implicitHeight: pair.height + 29

    Rectangle {
        width: parent.width
        height: 1
        color: Theme.outline
    }
    ActionPair {
        id: pair
        anchors.horizontalCenter: parent.horizontalCenter
        y: 13
        width: parent.columnWidth - 40
    }
}
