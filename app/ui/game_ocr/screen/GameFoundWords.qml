import QtQuick
import Tamiro.Core
import Tamiro.GameOcr
import Tamiro.L10n
import Tamiro.Theme

// The words of the recognised text. While others are being looked up they can't be used.
Item {
    id: words

    property var snapshot
    property var order
    readonly property bool isLoading: snapshot.phase === "loading"

    signal acted(var action)
    signal reloadBooks

    Item {
        anchors.fill: parent
        enabled: !words.isLoading
        opacity: words.isLoading ? 0.35 : 1

        GameVocabularyHeading {
            id: heading
            width: parent.width
            snapshot: words.snapshot
            showLoadingStatus: false
        }
        GameVocabularyList {
            objectName: "game-ocr-vocabulary-scroll"
            anchors { top: heading.bottom; topMargin: 8; bottom: parent.bottom; left: parent.left; right: parent.right; leftMargin: -sideMargin; rightMargin: -sideMargin }
            snapshot: words.snapshot
            directActions: true
            order: words.order
            onActed: action => words.acted(action)
            onReloadBooks: words.reloadBooks()
        }
    }
    Row {
        objectName: "game-ocr-lookup-loading"
        anchors.centerIn: parent
        visible: words.isLoading
        spacing: 10
        Accessible.role: Accessible.AlertMessage
        Accessible.name: label.text

        ButtonSpinner {
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.accent
        }
        TamiroText {
            id: label
            anchors.verticalCenter: parent.verticalCenter
            text: L10n.t(words.snapshot.code === "ai_reading" ? "gameOcr.aiReading" : "gameOcr.looking")
            Accessible.ignored: true
        }
    }
}
