import QtQuick
import Tamiro.Core
import Tamiro.Theme

// Stands in for a grammar point that is on its way.
Skeleton {
    id: skeleton

    Column {
        width: skeleton.width
        spacing: 20

        Repeater {
            // title, summary, formation, explanation, examples
            model: [[0.5, 28], [0.8, 16], [0.2, 12], [1, 52], [1, 88], [0.2, 12], [1, 96], [1, 96], [1, 96]]
            SkeletonBone {
                required property var modelData
                width: parent.width * modelData[0]
                height: modelData[1]
                radius: Math.min(Theme.cardRadius, height / 2)
            }
        }
    }
}
