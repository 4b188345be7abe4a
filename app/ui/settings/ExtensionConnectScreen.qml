import QtQuick
import Tamiro.Auth
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing
import Tamiro.Settings
import Tamiro.Theme

// Connects the browser extension to the account, after the user has compared the codes.
SettingsPage {
    id: screen

    required property string requestId

    readonly property var request: connection.state.loading ? undefined : connection.state.value
    readonly property bool approving: request?.isApproving ?? false
    readonly property bool approved: request?.isApproved ?? false
    readonly property bool expired: (request?.isExpired ?? false)
        || (!connection.state.loading && [404, 410].includes(Kit.statusOf(connection.state.failure)))

    function close() {
        if (Navigator.canPop())
            Navigator.pop();
        else
            Navigator.go("/settings");
    }

    title: L10n.t("extensionConnect.title")
    back: () => {
        if (!approving)
            close();
    }

    SignedIn { id: signedIn }
    ExtensionConnection {
        id: connection
        key: screen.requestId
    }

    TamiroEmptyState {
        width: parent.width
        height: implicitHeight + 160
        visible: screen.approved || screen.expired
        icon: screen.approved ? "circle-check" : "clock-off"
        title: screen.approved ? L10n.t("extensionConnect.approved") : L10n.t("extensionConnect.expired")
        message: screen.approved ? L10n.t("extensionConnect.returnToSafari") : L10n.t("extensionConnect.restart")
    }
    AsyncView {
        width: parent.width
        height: Math.max(implicitHeight, 240)
        visible: !screen.approved && !screen.expired
        value: connection.state
        retry: () => connection.invalidate()

        Column {
            spacing: 6

            TamiroParagraph {
                width: parent.width
                text: L10n.t("extensionConnect.description")
                style: Theme.bodyLarge
            }
            Label { text: L10n.t("extensionConnect.codeLabel") }
            TextEdit {
                objectName: "extension-connect-code"
                width: parent.width
                readOnly: true
                selectByMouse: true
                textFormat: TextEdit.PlainText
                text: screen.request?.details.userCode ?? ""
                font: Theme.tabular(Theme.headlineLarge)
                color: Theme.onSurface
                selectionColor: Qt.alpha(Theme.accent, 0.35)
                selectedTextColor: color
                Accessible.name: L10n.t("extensionConnect.codeLabel")
            }
            Remark { text: L10n.t("extensionConnect.codeHint") }
            Label { text: L10n.t("extensionConnect.accountLabel") }
            TamiroText {
                objectName: "extension-connect-account"
                width: parent.width
                text: signedIn.state.user?.email ?? ""
                style: Theme.titleSmall
            }
            Remark { text: L10n.t("extensionConnect.permissions") }
            TamiroParagraph {
                objectName: "extension-connect-error"
                width: parent.width
                topPadding: 12
                visible: screen.request?.approvalFailed ?? false
                text: L10n.t("extensionConnect.approveFailed")
                style: Theme.bodyMedium
                color: Theme.errorText
                News { message: screen.request?.approvalFailed ? parent.text : "" }
            }
        }
    }

    bar: CtaBar {
        primary: TamiroButton {
            objectName: "extension-connect-approve"
            readonly property bool finished: screen.approved || screen.expired
            text: finished ? L10n.t("common.done") : L10n.t("extensionConnect.approve")
            enabled: finished || screen.approving || (screen.request?.canApprove ?? false)
            loading: screen.approving
            onClicked: finished ? screen.close() : connection.notifier.approve()
        }
        secondary: TamiroButton {
            objectName: "extension-connect-cancel"
            visible: !screen.approved && !screen.expired
            kind: TamiroButton.Outline
            text: L10n.t("common.cancel")
            enabled: !screen.approving
            onClicked: screen.close()
        }
    }

    component Label: SectionOverline { topPadding: 20 }
    component Remark: TamiroParagraph {
        width: parent.width
        style: Theme.bodySmall
        color: Theme.mutedText
    }
}
