import QtQuick
import Tamiro.Core
import Tamiro.Theme

// The box of everything that can be ticked.
Rectangle {
    property bool checked
    property bool partial

    implicitWidth: 18
    implicitHeight: 18
    radius: 4
    color: checked || partial ? Theme.accent : Theme.surface
    border.width: 1
    border.color: checked || partial ? Theme.accent : Theme.outlineVariant

    TamiroIcon {
        anchors.centerIn: parent
        visible: parent.checked || parent.partial
        name: parent.checked ? "check" : "minus"
        size: 14
        color: Theme.surface
    }
}
