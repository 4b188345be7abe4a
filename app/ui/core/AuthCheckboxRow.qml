import QtQuick
import QtQuick.Templates as T
import Tamiro.Core
import Tamiro.Theme

// A box to tick and what it means, as one target; its owner changes `checked` when it reports `clicked`.
T.AbstractButton {
    id: row

    property bool marked: false
    property bool partial: false
    property string label

    implicitWidth: 26 + labelText.implicitWidth
    implicitHeight: Math.max(44, labelText.height + 16)
    text: label
    Accessible.role: Accessible.CheckBox
    Accessible.name: label
    Accessible.checkable: true
    Accessible.checked: marked
    Accessible.checkStateMixed: partial && !marked
    Keys.onReturnPressed: clicked()

    CheckMark {
        id: box
        anchors.verticalCenter: parent.verticalCenter
        checked: row.marked
        partial: row.partial
        border.color: checked || partial ? Theme.accent : row.hovered ? Theme.mutedText : Theme.outlineVariant
        FocusRing { control: row; controlRadius: 4 }
    }
    TamiroParagraph {
        id: labelText
        x: 26
        width: parent.width - x
        anchors.verticalCenter: parent.verticalCenter
        text: row.label
        style: Theme.labelLarge
        color: Theme.mutedText
        leading: 1.4
    }
}
