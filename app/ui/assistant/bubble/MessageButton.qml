import QtQuick
import Tamiro.Core
import Tamiro.Theme

TamiroButton {
    property bool chosen: false

    kind: TamiroButton.GhostCompact
    icon.width: 17
    ink: !enabled ? Qt.alpha(Theme.onSurface, 0.38) : chosen ? Theme.accent : Theme.mutedText
    fill: chosen ? Qt.alpha(Theme.accent, 0.14) : "transparent"
}
