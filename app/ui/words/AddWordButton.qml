import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing
import Tamiro.Words

// Lets the user choose how to add a word, where there is a choice.
TamiroButton {
    id: button

    function open(action, word) {
        switch (action) {
        case "manual": return Navigator.push("/words/create");
        case "clipboard": return Navigator.push("/words/create?q=" + encodeURIComponent(word));
        }
    }

    objectName: "words-add-button"
    text: L10n.t("words.addWord")
    TourAnchor.name: "words.add"
    onClicked: {
        const word = ClipboardWord.read();
        if (!word)
            return open("manual");
        Overlays.showTamiroBottomSheet(sheet).then(button, action => open(action, word));
    }

    Component {
        id: sheet
        AddWordSheet {
            ways: [
                { action: "manual", icon: "pencil", label: L10n.t("words.enterManually") },
                { action: "clipboard", icon: "clipboard-text", label: L10n.t("words.addFromClipboard") }
            ]
        }
    }
}
