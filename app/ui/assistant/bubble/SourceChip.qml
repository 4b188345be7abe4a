import QtQuick
import Tamiro.Core

// Leads to something that backs a reply.
TamiroButton {
    property real maximumWidth: Infinity

    width: Math.min(implicitWidth, maximumWidth)
    kind: TamiroButton.Chip
    horizontalAlignment: Text.AlignLeft
}
