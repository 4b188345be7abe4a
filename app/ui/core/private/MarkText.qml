import QtQuick
import Tamiro.Core
import Tamiro.Theme

// A character or two, or else an icon, as a sign for something.
Item {
    id: sign

    property string mark
    property string icon
    property int size: 16
    property int weight: 600
    property color color: Theme.mutedText

    implicitWidth: mark ? text.implicitWidth : size
    implicitHeight: size

    TamiroText {
        id: text
        anchors.centerIn: parent
        visible: sign.mark
        text: sign.mark
        font.pixelSize: sign.size
        font.weight: sign.weight
        color: sign.color
    }
    TamiroIcon {
        anchors.centerIn: parent
        visible: !sign.mark
        name: sign.mark ? "" : sign.icon
        size: sign.size
        color: sign.color
    }
}
