import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.L10n

// Asks where to attach from; closes with "photos" or "files".
SheetContent {
    title: L10n.t("assistant.attachSheetTitle")

    PickerSheetRow {
        objectName: "assistant-attach-photos"
        icon.name: "photo"
        text: L10n.t("assistant.attachPhotos")
        onClicked: Overlays.close("photos")
    }
    PickerSheetRow {
        objectName: "assistant-attach-files"
        icon.name: "file-text"
        text: L10n.t("assistant.attachFiles")
        description: L10n.t("assistant.attachFilesDetail")
        onClicked: Overlays.close("files")
    }
}
