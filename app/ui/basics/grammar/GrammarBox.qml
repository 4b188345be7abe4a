import QtQuick
import Tamiro.Core
import Tamiro.Theme

// A frame around what belongs together.
TamiroCard {
    id: box

    default property alias body: column.data

    width: parent?.width ?? 0
    height: column.height + 32
    border.color: Theme.outline

    Column {
        id: column
        x: 16
        y: 16
        width: box.width - 32
        spacing: 8
    }
}
