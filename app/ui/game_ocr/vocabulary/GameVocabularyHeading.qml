import QtQuick
import Tamiro.Core
import Tamiro.GameOcr
import Tamiro.L10n
import Tamiro.Theme

// How many words were found, and how the search for them goes.
Column {
    id: heading

    property var snapshot // a GameVocabularySnapshot
    property bool showLoadingStatus: false
    readonly property bool isLoading: snapshot?.phase === "loading"
    readonly property string code: snapshot?.code ?? ""

    spacing: 4

    Item {
        width: parent.width
        height: title.height

        TamiroText {
            id: title
            width: count.x - 8
            text: L10n.t("gameOcr.wordsTitle")
            style: Theme.titleSmall
            Accessible.role: Accessible.Heading
        }
        TamiroText {
            id: count
            anchors { right: parent.right; baseline: title.baseline }
            text: L10n.t("gameOcr.wordCount", { count: heading.snapshot?.total ?? 0 })
            style: Theme.bodySmall
            color: Theme.mutedText
        }
    }
    Row {
        width: parent.width
        visible: heading.isLoading ? heading.showLoadingStatus
            : (heading.snapshot?.rows.length ?? 0) > 0 && heading.code !== "found"
        spacing: 8

        ButtonSpinner {
            id: spinner
            objectName: "game-ocr-lookup-loading"
            visible: heading.isLoading
            anchors.verticalCenter: parent.verticalCenter
            size: 14
            color: Theme.mutedText
        }
        TamiroParagraph {
            width: parent.width - (spinner.visible ? spinner.width + parent.spacing : 0)
            text: L10n.t(heading.isLoading && heading.code !== "ai_reading" ? "gameOcr.looking"
                : GameOcrMessages.gameOcrMessage(heading.code))
            style: Theme.bodySmall
            color: Theme.mutedText
        }
    }
}
