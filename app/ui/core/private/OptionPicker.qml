import QtQuick
import Tamiro.Core

// A sheet of options of which one is picked: `Overlays.showOptionPicker`. It closes with the option's value, and with
// null for an option whose value is nothing, which is not the same as being dismissed.
SheetContent {
    id: picker

    required property var options // of {value, label, key}
    property var value

    Repeater {
        model: picker.options

        PickerSheetRow {
            required property var modelData

            objectName: modelData.key ?? ""
            text: modelData.label
            selected: (modelData.value ?? null) === (picker.value ?? null)
            focus: selected
            onClicked: Overlays.close(modelData.value ?? null)
        }
    }
}
