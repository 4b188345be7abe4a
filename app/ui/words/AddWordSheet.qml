import QtQuick
import Tamiro.Core
import Tamiro.L10n

// The ways to add words. It closes with the name of the one that was chosen.
SheetContent {
    id: sheet

    property bool withClipboard: false

    component Way: PickerSheetRow {
        property string way
        objectName: "add-word-sheet-" + way
        onClicked: Overlays.close(way)
    }

    title: L10n.t("words.addWord")

    Way { way: "scan"; icon.name: "photo-scan"; text: L10n.t("words.addByImage"); focus: true }
    Way { way: "manual"; icon.name: "pencil"; text: L10n.t("words.enterManually") }
    Way { way: "text"; icon.name: "text-scan-2"; text: L10n.t("words.addByText") }
    Way { way: "clipboard"; icon.name: "clipboard-text"; text: L10n.t("words.addFromClipboard"); visible: sheet.withClipboard }
}
