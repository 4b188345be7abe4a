import QtQuick
import Tamiro.Core
import Tamiro.Theme

// Stands in for a button's label while the button's action runs; also any other round sign that something goes on.
ProgressArc {
    id: spinner
    property real size: 20

    implicitWidth: size
    implicitHeight: size
    color: Theme.onSurface
    sweep: 0.7

    // Drawn anew at every step: a turned picture is ragged where there is no graphics card.
    NumberAnimation on start {
        running: spinner.visible
        loops: Animation.Infinite
        from: 0
        to: 1
        duration: 900
    }
}
