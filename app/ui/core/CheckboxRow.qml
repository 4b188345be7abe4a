import QtQuick
import Tamiro.Core
import Tamiro.Theme

// A box to tick and what it means, as one target; its owner changes `marked` when it reports `clicked`.
Pressable {
    id: row

    property alias marked: row.on
    property bool partial: false
    property alias label: row.text

    on: false
    implicitWidth: 26 + labelText.implicitWidth
    implicitHeight: Math.max(44, labelText.height + 16)
    Accessible.checkStateMixed: partial && !on

    CheckMark {
        anchors.verticalCenter: parent.verticalCenter
        checked: row.on
        partial: row.partial
        border.color: checked || partial ? Theme.accent : row.enabled && row.hovered ? Theme.mutedText : Theme.outlineVariant
        FocusRing { control: row; controlRadius: 4 }
    }
    TamiroParagraph {
        id: labelText
        x: 26
        width: parent.width - x
        anchors.verticalCenter: parent.verticalCenter
        text: row.text
        style: Theme.labelLarge
        color: Theme.mutedText
        leading: 1.4
    }
}
