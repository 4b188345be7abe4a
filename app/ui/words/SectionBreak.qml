import QtQuick
import Tamiro.Theme

// Ends one part of a page and begins the next.
Item {
    width: parent?.width ?? implicitWidth
    implicitWidth: 320
    implicitHeight: 49

    Rectangle {
        y: 24
        width: parent.width
        height: 1
        color: Theme.outline
    }
}
