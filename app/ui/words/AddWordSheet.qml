import QtQuick
import Tamiro.Core
import Tamiro.L10n

// The ways to add a word. It closes with the name of the one that was chosen.
SheetContent {
    id: sheet

    property var ways: [] // of {action, icon, label}

    title: L10n.t("words.addWord")

    Repeater {
        model: sheet.ways
        PickerSheetRow {
            required property var modelData
            required property int index
            objectName: "add-word-sheet-" + modelData.action
            icon.name: modelData.icon
            text: modelData.label
            focus: index === 0
            onClicked: Overlays.close(modelData.action)
        }
    }
}
