import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.State
import Tamiro.Theme

// Which wordbook a word found in a game goes into. It closes with the wordbook's id.
SheetContent {
    id: sheet

    required property var snapshot // a GameVocabularySnapshot; its wordbooks may still be on their way
    required property var word // {id, label, …}
    property bool isCurrent: true // false as soon as the game shows something else
    readonly property string status: snapshot?.bookStatus ?? "loading"
    readonly property string message: {
        if (!isCurrent)
            return L10n.t("gameOcr.selectionChanged");
        switch (status) {
        case "signedOut": return L10n.t("gameOcr.loginRequired");
        case "error": return L10n.t("gameOcr.booksFailed");
        case "empty": return L10n.t("gameOcr.emptyBooks");
        }
        return "";
    }

    signal reloadBooks

    title: L10n.t("gameOcr.wordbook")
    description: word.label

    ButtonSpinner {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: sheet.isCurrent && sheet.status === "loading"
        size: 28
        Accessible.role: Accessible.StaticText
        Accessible.name: L10n.t("gameOcr.loadingBooks")
    }
    TamiroParagraph {
        width: parent.width
        visible: text
        text: sheet.message
        color: Theme.mutedText
        News { message: sheet.message }
    }
    TamiroButton {
        objectName: "game-ocr-books-retry"
        anchors.right: parent.right
        visible: sheet.isCurrent && (sheet.status === "error" || sheet.status === "empty")
        kind: TamiroButton.Outline
        text: L10n.t("gameOcr.retryBooks")
        onClicked: sheet.reloadBooks()
    }
    Repeater {
        model: RecordModel {
            records: sheet.isCurrent && sheet.status === "ready" ? sheet.snapshot.books : undefined
        }
        PickerSheetRow {
            required property var record

            objectName: "game-ocr-wordbook-option-" + record.id
            text: record.name
            onClicked: Overlays.close(record.id)
        }
    }
}
