import QtQuick
import Tamiro.Core
import Tamiro.Theme

// An icon of the icon font: `TamiroIcon { name: "search" }`, or any character of that font as its `text`.
Text {
    property string name
    property int size: 18

    text: Theme.icon(name)
    width: size
    height: size
    font: Theme.iconFont(size)
    color: Theme.mutedText
    textFormat: Text.PlainText
    horizontalAlignment: Text.AlignHCenter
    verticalAlignment: Text.AlignVCenter
}
