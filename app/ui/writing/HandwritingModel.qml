import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Writing

// Whether handwriting can be read, and the way to get there: `model.download()` asks the user first.
HandwritingReady {
    id: model

    enum Phase { Idle, Downloading, Failed }
    property int phase: HandwritingModel.Idle
    property int seconds: 0 // of the present download
    readonly property bool isReady: state.value ?? false

    readonly property Timer clock: Timer {
        interval: 1000
        repeat: true
        running: model.phase === HandwritingModel.Downloading
        onTriggered: model.seconds += 1
    }

    function download() {
        Overlays.showTamiroConfirm({
            title: L10n.t("handwriting.modelConfirmTitle"),
            message: L10n.t("handwriting.modelConfirmBody"),
            confirmLabel: L10n.t("handwriting.modelDownload")
        }).then(model, agreed => {
            if (!agreed)
                return;
            seconds = 0;
            phase = HandwritingModel.Downloading;
            notifier.download().then(model, isReady => {
                phase = isReady ? HandwritingModel.Idle : HandwritingModel.Failed;
            });
        });
    }
}
