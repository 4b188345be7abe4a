import QtQuick
import QtQuick.Shapes

// Darkness with a rounded hole in it, or without one where `hole` is empty.
Item {
    id: spotlight

    property rect hole
    readonly property real radius: Math.min(12, hole.width / 2, hole.height / 2)
    readonly property real farSide: hole.x + hole.width
    readonly property real underside: hole.y + hole.height

    Shape {
        anchors.fill: parent

        ShapePath {
            fillColor: "#cc000000"
            fillRule: ShapePath.OddEvenFill
            strokeWidth: -1

            PathLine { x: spotlight.width; y: 0 }
            PathLine { x: spotlight.width; y: spotlight.height }
            PathLine { x: 0; y: spotlight.height }
            PathLine { x: 0; y: 0 }

            PathMove { x: spotlight.hole.x + spotlight.radius; y: spotlight.hole.y }
            PathLine { x: spotlight.farSide - spotlight.radius; y: spotlight.hole.y }
            PathArc { x: spotlight.farSide; y: spotlight.hole.y + spotlight.radius; radiusX: spotlight.radius; radiusY: spotlight.radius }
            PathLine { x: spotlight.farSide; y: spotlight.underside - spotlight.radius }
            PathArc { x: spotlight.farSide - spotlight.radius; y: spotlight.underside; radiusX: spotlight.radius; radiusY: spotlight.radius }
            PathLine { x: spotlight.hole.x + spotlight.radius; y: spotlight.underside }
            PathArc { x: spotlight.hole.x; y: spotlight.underside - spotlight.radius; radiusX: spotlight.radius; radiusY: spotlight.radius }
            PathLine { x: spotlight.hole.x; y: spotlight.hole.y + spotlight.radius }
            PathArc { x: spotlight.hole.x + spotlight.radius; y: spotlight.hole.y; radiusX: spotlight.radius; radiusY: spotlight.radius }
        }
    }
    Rectangle {
        x: spotlight.hole.x - 1
        y: spotlight.hole.y - 1
        width: spotlight.hole.width + 2
        height: spotlight.hole.height + 2
        visible: spotlight.hole.width > 0
        radius: spotlight.radius + 1
        color: "transparent"
        border { width: 2; color: "white" }
    }
}
