import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.Theme

// What the assistant says of itself in place of a conversation, with at most one button: the way on.
Item {
    id: note

    property string icon
    property string title
    property string message
    property TamiroButton button

    Column {
        anchors.centerIn: parent
        width: Math.min(parent.width - 40, 420)
        spacing: 12

        TamiroIcon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: note.icon
            size: 40
            color: Theme.accent
        }
        TamiroParagraph {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: note.title
            style: Theme.titleMedium
            leading: 1.35
            Accessible.role: Accessible.Heading
        }
        TamiroParagraph {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: note.message
            style: Theme.bodySmall
            color: Theme.mutedText
        }
        Item {
            width: parent.width
            height: pair.item ? pair.height + 8 : 0
            Loader {
                id: pair
                y: 8
                width: parent.width
                active: !!note.button
                sourceComponent: ActionPair { primary: note.button }
            }
        }
    }
}
