import QtQuick
import Tamiro.Assistant
import Tamiro.L10n

// The small buttons under a message.
Row {
    id: row

    required property var record // an AssistantRow
    readonly property bool isUser: record.kind === Assistant.UserRow

    signal editRequested(var message)

    topPadding: 4

    MessageButton {
        objectName: "assistant-message-copy"
        icon.name: "copy"
        text: L10n.t(row.isUser ? "assistant.copyMessage" : "assistant.copyResponse")
        onClicked: MessageActions.copy(row.record)
    }
    Loader { sourceComponent: row.isUser ? forQuestion : forReply }

    Component {
        id: forQuestion
        MessageButton {
            objectName: "assistant-message-edit"
            icon.name: "pencil"
            text: L10n.t("assistant.editMessage")
            onClicked: row.editRequested(row.record)
        }
    }
    Component {
        id: forReply
        Row {
            MessageButton {
                objectName: "assistant-message-share"
                icon.name: "share-2"
                text: L10n.t("assistant.shareResponse")
                onClicked: MessageActions.share(row.record)
            }
            Loader {
                active: row.record.status === Assistant.Complete
                sourceComponent: RatingButtons { record: row.record }
            }
            MessageButton {
                objectName: "assistant-message-report"
                icon.name: "flag"
                text: L10n.t("assistant.reportResponse")
                onClicked: MessageActions.report(row.record)
            }
        }
    }
}
