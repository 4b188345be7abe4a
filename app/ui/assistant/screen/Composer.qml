import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// Where the next message is written. Only its button sends it: Enter begins a new line.
Rectangle {
    id: composer

    property bool sendable: true // not while the conversation still loads
    property bool busy: false // a reply is being written
    property string provider // who gets the message
    property bool webSearch: false
    readonly property alias draft: draft
    readonly property string text: edit.text
    readonly property bool isEmpty: !(edit.text + edit.preeditText).trim() && draft.count === 0
    readonly property TextEdit edit: field.edit
    readonly property bool writing: edit.activeFocus

    signal sent
    signal stopped

    // The cursor goes behind it. What stood there comes back with "undo".
    function replaceText(text) {
        edit.selectAll();
        edit.remove(0, edit.length);
        edit.insert(0, text);
        edit.cursorPosition = edit.length;
    }
    // Everything, for AssistantViewModel::send().
    function take() {
        Qt.inputMethod.commit(); // the syllable that is still being typed belongs to the message
        const message = { text: edit.text, attachments: draft.take(), webSearch: webSearch };
        edit.clear();
        webSearch = false;
        return message;
    }
    // Before what was written since.
    function putBack(text, attachments) {
        const cursor = edit.cursorPosition;
        const returned = text && edit.text ? text + "\n" : text;
        edit.insert(0, returned);
        edit.cursorPosition = cursor + returned.length;
        draft.restore(attachments);
    }

    objectName: "assistant-composer-box"
    implicitHeight: column.height + 8
    radius: Theme.cardRadius
    color: Theme.cardBackground
    border.width: edit.activeFocus ? 2 : 1
    border.color: edit.activeFocus ? Theme.primary : Theme.outline

    MessageDraft { id: draft }

    Column {
        id: column
        y: 4
        width: parent.width

        DraftAttachmentStrip {
            x: 12
            topPadding: 8
            width: parent.width - 24
            draft: draft
        }
        TamiroTextArea {
            id: field
            width: parent.width
            minimumLines: 1
            maximumLines: 6
            border.width: 0
            hint: L10n.t("assistant.composerHintOpenAi", { label: composer.provider })
            edit.objectName: "assistant-composer-input"
        }
        Item {
            width: parent.width
            height: 40

            Row {
                x: 6
                spacing: 4

                TamiroButton {
                    objectName: "assistant-composer-attach"
                    kind: TamiroButton.GhostCompact
                    size: 36
                    icon.name: "paperclip"
                    text: L10n.t("assistant.attach")
                    onClicked: draft.attach()
                }
                TamiroButton {
                    objectName: "assistant-websearch-toggle"
                    kind: TamiroButton.GhostCompact
                    size: 36
                    fill: composer.webSearch ? Theme.primary : "transparent"
                    ink: composer.webSearch ? Theme.onPrimary : Theme.onSurface
                    icon.name: "world-search"
                    text: L10n.t(composer.webSearch ? "assistant.webSearch" : "assistant.webSearchAutomatic") + "\n"
                        + L10n.t("assistant.webSearchNotice", { provider: composer.provider })
                    on: composer.webSearch
                    onClicked: composer.webSearch = !composer.webSearch
                }
            }
            Row {
                anchors { right: parent.right; rightMargin: 6 }
                spacing: 8

                TamiroButton {
                    objectName: "assistant-composer-cancel"
                    visible: composer.busy
                    kind: TamiroButton.GhostCompact
                    size: 36
                    fill: Theme.error
                    ink: Theme.onError
                    icon.name: "player-stop"
                    text: L10n.t("assistant.stop")
                    onClicked: composer.stopped()
                }
                TamiroButton {
                    objectName: "assistant-composer-send"
                    visible: !composer.busy || !composer.isEmpty
                    kind: TamiroButton.GhostCompact
                    size: 36
                    fill: Theme.primary
                    ink: Theme.onPrimary
                    icon.name: "arrow-up"
                    text: L10n.t("assistant.send")
                    enabled: composer.sendable && !draft.attaching // what was chosen for this message still comes
                    onClicked: composer.sent()
                }
            }
        }
    }
}
