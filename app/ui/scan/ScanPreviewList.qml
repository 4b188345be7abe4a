import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Scan
import Tamiro.Theme

// The words that a scan has found, for the user to choose from.
FocusScope {
    id: view

    required property var scan // a ScanState
    required property var notifier

    Column {
        id: top
        x: 20
        width: parent.width - 40
        spacing: 4

        TamiroText {
            width: parent.width
            visible: view.scan.failedLookupCount > 0
            text: L10n.t("scan.notChecked", { n: view.scan.failedLookupCount })
            style: Theme.bodySmall
            color: Theme.mutedText
        }
        TamiroParagraph {
            width: parent.width
            text: L10n.t("scan.reviewHint")
            style: Theme.bodySmall
            color: Theme.mutedText
        }
        Item {
            width: parent.width
            height: Math.max(all.height, preset.height)

            CheckboxRow {
                id: all
                objectName: "scan-select-all"
                anchors.verticalCenter: parent.verticalCenter
                width: preset.x - 12
                marked: view.scan.addableCount > 0 && view.scan.selectedCount === view.scan.addableCount
                partial: view.scan.selectedCount > 0 && !marked
                enabled: !view.scan.isAdding
                label: L10n.t("scan.selectAll", { selected: view.scan.selectedCount, total: view.scan.addableCount })
                onClicked: view.notifier.toggleAll()
            }
            ScanJlptPresetField {
                id: preset
                anchors { right: parent.right; verticalCenter: parent.verticalCenter }
                enabled: !view.scan.isAdding
                preset: view.scan.jlptPreset
                onChanged: preset => view.notifier.applyJlptPreset(preset)
            }
        }
    }
    RecordList {
        id: rows
        anchors { top: top.bottom; topMargin: 4; left: parent.left; right: parent.right; bottom: parent.bottom }
        objectName: "scan-words"
        focus: true
        enabled: !view.scan.isAdding
        label: L10n.t("scan.previewTitle")
        records: view.scan.words

        delegate: ScanWordTile {
            required property var record
            required property int index
            objectName: "scan-word-tile-" + index
            width: rows.rowWidth
            focusPolicy: Qt.ClickFocus
            word: record
            owned: view.scan.isAlreadyOwned(record.term)
            selected: view.scan.isSelected(record.term)
            checkKey: "scan-word-select-" + index
            onChoice: view.notifier.toggleSelection(record.term)
            onActiveFocusChanged: if (activeFocus)
                rows.currentIndex = index
        }
    }
}
