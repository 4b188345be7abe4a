import QtQuick
import Tamiro.Core
import Tamiro.GameOcr
import Tamiro.L10n
import Tamiro.State

// The profiles to choose from, as they were when it opened. It closes with {id, edit}; an empty `id` stands for none.
SheetContent {
    id: sheet

    required property var profiles
    required property string activeId

    title: L10n.t("gameOcr.profileSelect")

    PickerSheetRow {
        objectName: "game-profile-select-temporary"
        text: L10n.t("gameOcr.temporaryProfile")
        selected: !sheet.activeId
        focus: selected
        onClicked: Overlays.close({ id: "", edit: false })
    }
    Repeater {
        model: RecordModel { records: sheet.profiles }

        Row {
            id: row
            required property var record
            required property int index

            width: parent?.width ?? 0
            spacing: 4

            PickerSheetRow {
                objectName: "game-profile-select-option-" + row.index
                width: parent.width - edit.width - parent.spacing
                text: row.record.name
                selected: row.record.id === sheet.activeId
                focus: selected
                onClicked: Overlays.close({ id: row.record.id, edit: false })
            }
            TamiroButton {
                id: edit
                objectName: "game-profile-select-edit-" + row.index
                anchors.verticalCenter: parent.verticalCenter
                kind: TamiroButton.Ghost
                icon.name: "pencil"
                text: L10n.t("gameOcr.profileEdit")
                Accessible.description: row.record.name
                onClicked: Overlays.close({ id: row.record.id, edit: true })
            }
        }
    }
}
