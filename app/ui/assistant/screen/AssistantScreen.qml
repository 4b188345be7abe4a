import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing

// The assistant's tab: whatever conversation is open, and the way to the others.
FocusScope {
    id: screen

    readonly property string sessionKey: pane.conversation?.sessionKey ?? "general"

    TabConversation {
        id: tab
        inSight: screen.visible
        composing: pane.composer.edit.preeditText !== ""
        onChosen: {
            pane.messages?.showEnd(false);
            pane.returnToText();
        }
    }
    Conversations { id: conversations }

    TamiroHeader {
        id: header
        width: parent.width
        freeFocusTo: pane
        title: L10n.t("assistant.title")
        subtitle: conversations.state?.value?.titleOf(screen.sessionKey)
            || category.labelOf(pane.conversation ? Transcript.categoryOf(pane.conversation) : "general")

        TamiroButton {
            objectName: "assistant-new-session-button"
            kind: TamiroButton.Ghost
            icon.name: "plus"
            text: L10n.t("assistant.sessionNewGeneral")
            enabled: pane.chatting
            onClicked: tab.startGeneral()
        }
        TamiroButton {
            objectName: "assistant-session-list-button"
            kind: TamiroButton.Ghost
            icon.name: "history"
            text: L10n.t("assistant.sessionListTitle")
            enabled: pane.chatting
            TourAnchor.name: "assistant.sessions"
            onClicked: Overlays.showTamiroBottomSheet(list, {}, { isScrollControlled: true }).then(screen, key => {
                if (key)
                    tab.open(key);
            })
        }
    }
    ConversationCategory { id: category }
    AssistantPane {
        id: pane
        anchors { top: header.bottom; bottom: parent.bottom; left: parent.left; right: parent.right }
        focus: true
        place: tab
        composer.TourAnchor.name: "assistant.composer"
        onSettingsRequested: Navigator.push("/settings/ai-model")
        onNewChatRequested: reply => tab.startAgain(reply)
    }
    Component {
        id: list
        ConversationListSheet { currentKey: screen.sessionKey }
    }
}
