import QtQuick
import QtQuick.Templates as T
import Tamiro.Core
import Tamiro.Theme

// How far something is, from 0 to 1; `indeterminate` while nobody knows.
T.ProgressBar {
    id: control

    property color color: Theme.accent

    implicitWidth: 200
    Accessible.ignored: !Accessible.name // what stands beside it says the same
    implicitHeight: 4

    background: Rectangle {
        radius: 4
        color: Theme.raisedFill
    }
    contentItem: Item {
        clip: control.indeterminate

        Rectangle {
            id: bar
            width: parent.width * (control.indeterminate ? 0.35 : control.visualPosition)
            height: parent.height
            radius: 4
            color: control.color

            NumberAnimation on x {
                running: control.indeterminate && control.visible
                loops: Animation.Infinite
                from: -bar.width
                to: control.width
                duration: 1400
                easing.type: Easing.InOutSine
                onRunningChanged: if (!running) bar.x = 0
            }
        }
    }
}
