import QtQuick
import Tamiro.Core
import Tamiro.GameOcr
import Tamiro.L10n
import Tamiro.Theme

// The Korean translation of what was read in a game, or what has become of it.
Column {
    id: view

    property var snapshot // a GameVocabularySnapshot
    property string idleText // while there is nothing to translate; without it nothing is shown then
    property bool showTitle: false
    readonly property string status: snapshot?.translationStatus ?? "idle"
    readonly property string remark: {
        switch (status) {
        case "idle": return idleText;
        case "loading": return L10n.t("gameOcr.translationLoading");
        case "error": return L10n.t("gameOcr.translationFailed");
        }
        return "";
    }

    signal retried

    visible: status !== "idle" || idleText
    spacing: 4

    TamiroText {
        width: parent.width
        visible: view.showTitle
        text: L10n.t("gameOcr.translationTitle")
        style: Theme.titleSmall
        Accessible.role: Accessible.Heading
    }
    SelectableText {
        objectName: "game-translation-text"
        width: parent.width
        visible: view.status === "ready"
        text: view.snapshot?.translation ?? ""
    }
    TamiroParagraph {
        width: parent.width
        visible: text
        text: view.remark
        style: Theme.bodySmall
        color: Theme.mutedText
    }
    TamiroButton {
        objectName: "game-translation-retry"
        visible: view.status === "error"
        kind: TamiroButton.Chip
        text: L10n.t("gameOcr.translationRetry")
        onClicked: view.retried()
    }
}
