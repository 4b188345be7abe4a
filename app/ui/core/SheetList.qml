import QtQuick
import Tamiro.Core

// The rows of a sheet that may be many: `SheetList { model: wordbooks; delegate: PickerSheetRow { … } }`. It is as high
// as they are, where the sheet has room.
RecordList {
    property real rowHeight: 52

    implicitHeight: topMargin + count * (rowHeight + spacing) + 16
    onCurrentItemChanged: if (currentItem)
        rowHeight = currentItem.height
}
