import QtQuick
import Tamiro.Core
import Tamiro.Theme

// The one or two main buttons at the bottom of a page, as in ActionPair.
Item {
    property alias primary: pair.primary
    property alias secondary: pair.secondary

    implicitWidth: 360
    implicitHeight: pair.height + 29

    Rectangle {
        width: parent.width
        height: 1
        color: Theme.outline
    }
    ActionPair {
        id: pair
        x: 20
        y: 13
        width: parent.width - 40
    }
}
