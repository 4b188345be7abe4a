import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Settings
import Tamiro.Theme

// The two things about an account that cannot be undone.
SettingsPage {
    id: screen

    function succeededOrTold(reply, failureText) {
        return Overlays.tellIfItFails(reply, failureText, TamiroNoticeVariant.Info);
    }
    function reset() {
        Overlays.showTamiroConfirm({
            title: L10n.t("settings.resetTitle"),
            message: L10n.t("settings.resetDesc"),
            confirmLabel: L10n.t("settings.reset"),
            confirmKey: "settings-reset-confirm",
            destructive: true
        }).then(screen, accepted => {
            if (accepted)
                succeededOrTold(danger.notifier.reset(), L10n.t("settings.resetFailed")).then(screen, isDone => {
                    if (isDone)
                        Overlays.showTamiroNotice(L10n.t("settings.resetSuccess"));
                });
        });
    }
    function deleteAccount() {
        Overlays.showTamiroConfirm({
            title: L10n.t("settings.deleteAccountTitle"),
            message: L10n.t("settings.deleteAccountDesc"),
            confirmLabel: L10n.t("settings.deleteAccountConfirm"),
            confirmKey: "danger-delete-account-confirm",
            icon: "trash",
            destructive: true
        }).then(screen, accepted => {
            if (accepted)
                succeededOrTold(danger.notifier.deleteAccount(), L10n.t("settings.deleteAccountFailed"));
        });
    }

    title: L10n.t("settings.dangerZone")

    DangerZoneAction { id: danger }

    Rectangle {
        width: parent.width
        height: actions.height + 32
        radius: Theme.cardRadius
        color: Qt.alpha(Theme.error, 0.12)
        border.color: Qt.alpha(Theme.error, 0.4)

        Column {
            id: actions
            x: 16
            y: 16
            width: parent.width - 32

            DangerAction {
                description: L10n.t("settings.resetDesc")
                title: L10n.t("settings.resetTitle")
                iconName: "refresh"
                buttonKey: "settings-reset-button"
                busy: danger.state.loading
                onTriggered: screen.reset()
            }
            Item {
                width: parent.width
                height: 24
                Rectangle {
                    anchors.verticalCenter: parent.verticalCenter
                    width: parent.width
                    height: 1
                    color: Qt.alpha(Theme.error, 0.2)
                }
            }
            DangerAction {
                description: L10n.t("settings.deleteAccountDesc")
                title: L10n.t("settings.deleteAccount")
                iconName: "trash"
                buttonKey: "danger-delete-account-button"
                busy: danger.state.loading
                onTriggered: screen.deleteAccount()
            }
        }
    }
}
