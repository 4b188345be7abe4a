import QtQuick
import Tamiro.AskAi
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing
import Tamiro.Theme

// Asks the assistant about what a page shows. Its place is the page's header.
TamiroButton {
    id: button

    property var request // {scope, question}; none while the page has nothing to ask about yet
    property string notReadyMessage
    property bool asking: false

    function ask() {
        if (!request)
            return Overlays.showTamiroNotice(notReadyMessage);
        const asked = request;
        const step = AskAi.step();
        if (step === "intro")
            return offerSettings();
        if (step !== "openAiConsentMissing" && step !== "openAiKeyMissing")
            return goOn(asked);
        asking = true;
        AskAi.setUp({ keyReason: true }).then(button, ready => {
            asking = false;
            if (ready)
                goOn(asked);
        });
    }
    function goOn(asked) {
        AskAi.offer(asked.scope, asked.question);
        Navigator.go("/assistant");
    }
    function offerSettings() {
        Overlays.showTamiroConfirm({
            title: L10n.t("aiGate.askAiIntroTitle"),
            message: L10n.t("aiGate.askAiIntroBody"),
            confirmLabel: L10n.t("aiChat.introButton"),
            icon: "sparkles"
        }).then(button, accepted => {
            if (accepted)
                Navigator.push("/settings/ai-model");
        });
    }

    visible: Navigator.router.knows("/assistant")
    kind: TamiroButton.Ghost
    icon.name: "sparkles"
    icon.width: 20
    ink: request ? Theme.onSurface : Qt.alpha(Theme.mutedText, 0.4)
    text: L10n.t("quiz.askAi")
    onClicked: if (!asking)
        ask()
}
