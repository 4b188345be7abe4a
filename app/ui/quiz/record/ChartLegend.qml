import QtQuick
import Tamiro.Core
import Tamiro.Theme

// What a colour of a chart stands for.
Row {
    property alias color: swatch.color
    property alias label: labelText.text

    spacing: 10

    Rectangle {
        id: swatch
        anchors.verticalCenter: parent.verticalCenter
        width: 10
        height: 10
        radius: 3
    }
    TamiroText {
        id: labelText
        style: Theme.bodySmall
        color: Theme.mutedText
    }
}
