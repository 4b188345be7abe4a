import QtQuick
import Tamiro.Core
import Tamiro.Theme

// The rows of a sheet that may be many: `SheetList { model: wordbooks; delegate: PickerSheetRow { … } }`. It is as high
// as they are, where the sheet has room.
RecordList {
    id: list

    property real rowHeight: 52

    implicitHeight: topMargin + count * (rowHeight + spacing) + 16
    onCurrentItemChanged: if (currentItem)
        rowHeight = currentItem.height

    Rectangle { // what scrolls goes under it
        parent: list
        width: parent.width
        height: 1
        visible: !list.atYBeginning
        color: Theme.outline
    }
}
