import QtQuick
import Tamiro.Core

// An agreement to tick, with the link to what is agreed to.
Item {
    id: row

    property alias label: box.label
    property alias marked: box.marked
    property alias checkboxKey: box.objectName
    property alias address: link.address
    property alias linkKey: link.objectName
    signal clicked

    width: parent.width
    height: box.height

    CheckboxRow {
        id: box
        anchors { left: parent.left; right: link.left; rightMargin: 8 }
        onClicked: row.clicked()
    }
    PolicyLink {
        id: link
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
    }
}
