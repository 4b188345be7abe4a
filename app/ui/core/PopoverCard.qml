import QtQuick
import QtQuick.Templates as T
import Tamiro.Core
import Tamiro.Theme

// What a popover shows: a card that scrolls where it finds no room.
Rectangle {
    id: card

    property string label // what it is, for screen readers
    default property alias content: column.data

    implicitWidth: 280
    implicitHeight: column.height + 2
    radius: Theme.controlRadius
    color: Theme.cardBackground
    border.color: Theme.outline
    Accessible.role: Accessible.Dialog
    Accessible.name: label
    Keys.onPressed: event => event.accepted = scroller.takeKey(event)

    TamiroShadow {
        anchors.fill: parent
        z: -1
        radius: card.radius
    }
    Flickable {
        id: flickable
        anchors { fill: parent; margins: 1 }
        contentHeight: column.height
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        T.ScrollBar.vertical: TamiroScrollBar {}

        ScrollToFocus {
            id: scroller
            flickable: flickable
        }
        Column {
            id: column
            width: parent.width
        }
    }
}
