import QtQuick
import QtQuick.Templates as T
import Tamiro.Core
import Tamiro.Theme

// What most sheets are: a heading, an explanation, and a column that scrolls when it does not fit.
FocusScope {
    id: sheet

    property string title
    property string description
    property alias spacing: column.spacing
    property alias view: flickable // for what is made only when it comes into sight
    default property alias body: column.data

    implicitHeight: flickable.contentHeight
    Accessible.role: Accessible.Dialog
    Accessible.name: title
    Accessible.description: description
    Keys.onPressed: event => event.accepted = scroller.takeKey(event)

    Flickable {
        id: flickable
        anchors.fill: parent
        clip: contentHeight > height
        contentHeight: column.y + column.height + 24
        boundsBehavior: Flickable.StopAtBounds
        T.ScrollBar.vertical: TamiroScrollBar {}

        ScrollToFocus {
            id: scroller
            flickable: flickable
        }
        Column {
            id: heading
            x: 20
            width: parent.width - 40
            spacing: 6

            TamiroParagraph {
                width: parent.width
                visible: text
                text: sheet.title
                style: Theme.titleLarge
                leading: 1.35
                Accessible.role: Accessible.Heading
            }
            TamiroParagraph {
                width: parent.width
                visible: text
                text: sheet.description
                style: Theme.bodySmall
                leading: 1.4
                color: Theme.mutedText
            }
        }
        Column {
            id: column
            x: 20
            y: heading.height > 0 ? heading.height + 16 : 0
            width: parent.width - 40
            spacing: 8
        }
    }
}
