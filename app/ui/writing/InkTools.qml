import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Writing

// Takes back what was written on a canvas: the last stroke, or all.
Row {
    id: tools

    required property WritingCanvas canvas
    property string keyPrefix

    spacing: 8

    component Tool: TamiroButton {
        kind: TamiroButton.FramedIcon
    }
    Tool {
        objectName: tools.keyPrefix + "-undo"
        icon.name: "arrow-back-up"
        text: L10n.t("handwriting.undo")
        onClicked: tools.canvas.undo()
    }
    Tool {
        objectName: tools.keyPrefix + "-clear"
        icon.name: "eraser"
        text: L10n.t("handwriting.clear")
        onClicked: tools.canvas.clear()
    }
}
