import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme
import Tamiro.Writing

// Stands in place of the canvas while nothing reads handwriting, and offers to change that. Whoever shows it watches
// HandwritingReady.
Item {
    objectName: "handwriting-model-gate"
    implicitWidth: 320
    implicitHeight: column.implicitHeight

    HandwritingModel { id: model }
    Column {
        id: column
        anchors.centerIn: parent
        width: Math.min(parent.width - 40, 420)
        spacing: 12

        TamiroIcon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: "download"
            size: 40
        }
        TamiroText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            text: L10n.t("handwriting.modelTitle")
            style: Theme.titleSmall
        }
        TamiroParagraph {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: L10n.t("handwriting.modelBody")
            style: Theme.bodySmall
            color: Theme.mutedText
        }
        TamiroLoading {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: model.phase === HandwritingModel.Downloading
            label: L10n.t("handwriting.modelDownloading")
        }
        TamiroText {
            width: parent.width
            visible: model.phase === HandwritingModel.Failed
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            text: L10n.t("handwriting.modelFailed")
            color: Theme.errorText
            News { message: model.phase === HandwritingModel.Failed ? parent.text : "" }
        }
        TamiroButton { // one for both tries: it keeps the keyboard
            readonly property bool isRetry: model.phase === HandwritingModel.Failed
            objectName: isRetry ? "handwriting-model-retry" : "handwriting-model-download"
            anchors.horizontalCenter: parent.horizontalCenter
            visible: model.phase !== HandwritingModel.Downloading
            kind: isRetry ? TamiroButton.Outline : TamiroButton.Primary
            icon.name: isRetry ? "" : "download"
            text: L10n.t(isRetry ? "common.tryAgain" : "handwriting.modelDownload")
            onClicked: model.download()
        }
    }
}
