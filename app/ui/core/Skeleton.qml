import QtQuick
import Tamiro.Core
import Tamiro.Theme

// Lets the grey shapes in it pulse together while what they stand for loads.
Item {
    id: skeleton

    implicitWidth: childrenRect.width
    implicitHeight: childrenRect.height

    SequentialAnimation on opacity {
        running: skeleton.visible && !Theme.reducedMotion
        loops: Animation.Infinite
        onRunningChanged: if (!running)
            skeleton.opacity = 1
        NumberAnimation { from: 1; to: 0.5; duration: 1000; easing.type: Easing.InOutQuad }
        NumberAnimation { from: 0.5; to: 1; duration: 1000; easing.type: Easing.InOutQuad }
    }
}
