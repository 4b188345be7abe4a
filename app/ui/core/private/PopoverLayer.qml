import QtQuick
import Tamiro.Core

OverlayLayer {
    id: layer

    readonly property point anchor: {
        layer.width; layer.height // a resized window places the card anew
        return layer.mapFromItem(null, overlay.placement.anchor.x, overlay.placement.anchor.y)
    }
    readonly property real margin: 8
    readonly property real roomBelow: height - anchor.y - 2 * margin
    readonly property real roomAbove: anchor.y - 2 * margin

    dimmed: false
    duration: 120
    contentParent: card

    Item {
        id: card
        width: Math.min(layer.content?.implicitWidth ?? 0, layer.width)
        height: Math.min(layer.content?.implicitHeight ?? 0, Math.max(layer.roomBelow, layer.roomAbove, 0))
        x: Math.max(layer.margin, Math.min(layer.anchor.x, layer.width - width - layer.margin))
        y: height <= layer.roomBelow ? layer.anchor.y + layer.margin : layer.anchor.y - layer.margin - height
        opacity: layer.shown

        MouseArea { anchors.fill: parent; acceptedButtons: Qt.AllButtons }
    }
    Binding { target: layer.content; property: "width"; value: card.width }
    Binding { target: layer.content; property: "height"; value: card.height }
}
