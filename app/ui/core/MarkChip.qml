import QtQuick
import Tamiro.Core
import Tamiro.Theme

// A small square with a mark, such as a kanji, or an icon.
Rectangle {
    property alias mark: sign.mark
    property alias icon: sign.icon

    implicitWidth: 24
    implicitHeight: 24
    radius: 4
    color: Theme.cardBackground
    border.width: 1
    border.color: Theme.strongBorder

    MarkText {
        id: sign
        anchors.centerIn: parent
    }
}
