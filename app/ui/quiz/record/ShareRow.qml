import QtQuick
import Tamiro.Core
import Tamiro.Theme

// One part of a whole: its name, a bar as long as its share, and how many there are.
Item {
    id: row

    property alias color: bar.color
    property alias label: labelText.text
    property int count: 0
    property real share: 0 // from 0 to 1
    property string percent

    implicitWidth: 320
    implicitHeight: Math.max(20, labelText.implicitHeight)
    Accessible.role: Accessible.StaticText
    Accessible.name: [label, count, percent].join(" ")

    Rectangle {
        anchors.verticalCenter: parent.verticalCenter
        width: 10
        height: 10
        radius: 3
        color: bar.color
    }
    TamiroText {
        id: labelText
        x: 20
        anchors.verticalCenter: parent.verticalCenter
        width: 76 * Theme.textScale
        style: Theme.bodySmall
        Accessible.ignored: true
    }
    TamiroProgress {
        id: bar
        anchors { left: labelText.right; leftMargin: 12; right: countText.left; rightMargin: 12; verticalCenter: parent.verticalCenter }
        height: 8
        value: row.share
        Accessible.ignored: true
    }
    TamiroText {
        id: countText
        anchors { right: percentText.left; verticalCenter: parent.verticalCenter }
        width: Math.max(36, implicitWidth)
        horizontalAlignment: Text.AlignRight
        text: row.count
        style: Theme.tabular(Theme.weighted(Theme.bodySmall, 600))
        Accessible.ignored: true
    }
    TamiroText {
        id: percentText
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        width: text ? 48 * Theme.textScale : 0
        horizontalAlignment: Text.AlignRight
        text: row.percent
        style: Theme.tabular(Theme.bodySmall)
        color: Theme.mutedText
        Accessible.ignored: true
    }
}
