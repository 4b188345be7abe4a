import QtQuick
import Tamiro.Auth
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing
import Tamiro.Settings

// Changes the password, or sets the first one of an account that began with a Google or Apple sign-in.
SettingsPage {
    id: screen

    readonly property bool passwordSet: signedIn.state.user?.passwordSet ?? false
    readonly property bool canSubmit: AuthValidation.isValidPassword(next.text) && confirmation.text === next.text
        && (!passwordSet || current.text !== "")

    function submit() {
        if (!canSubmit || password.state.loading)
            return;
        const reply = passwordSet ? password.notifier.change(current.text, next.text) : password.notifier.set(next.text);
        reply.then(screen, () => {
            Overlays.showTamiroNotice(L10n.t("password.success"));
            Navigator.pop();
        });
    }

    title: passwordSet ? L10n.t("password.changeTitle") : L10n.t("password.setTitle")
    spacing: 20
    Component.onCompleted: (passwordSet ? current : next).input.forceActiveFocus()

    SignedIn { id: signedIn }
    ChangePasswordAction { id: password }

    PasswordField {
        id: current
        visible: screen.passwordSet
        label: L10n.t("password.currentPassword")
        fieldKey: "change-password-current-input"
        toggleKey: "change-password-current-toggle"
        keepsLine: true
        sending: password.state.loading
        refusal: password.state.hasFailure ? AccountError.changePasswordFieldError(password.state.failure) : ""
        message: standingRefusal
        messageIsError: true
        onSubmitted: next.input.forceActiveFocus(Qt.TabFocusReason)
    }
    PasswordField {
        id: next
        label: L10n.t("password.newPassword")
        hint: L10n.t("auth.minPassword")
        fieldKey: "change-password-new-input"
        toggleKey: "change-password-new-toggle"
        message: L10n.t("auth.passwordRule")
        messageIsError: text !== "" && !AuthValidation.isValidPassword(text)
        onSubmitted: confirmation.input.forceActiveFocus(Qt.TabFocusReason)
    }
    PasswordField {
        id: confirmation
        label: L10n.t("password.newPasswordConfirm")
        fieldKey: "change-password-confirm-input"
        toggleKey: "change-password-confirm-toggle"
        keepsLine: true
        message: text !== "" && text !== next.text ? L10n.t("auth.passwordMismatch") : ""
        messageIsError: true
        onSubmitted: screen.submit()
    }

    bar: CtaBar {
        primary: TamiroButton {
            objectName: "change-password-submit"
            text: screen.passwordSet ? L10n.t("password.submitChange") : L10n.t("password.submitSet")
            enabled: screen.canSubmit
            loading: password.state.loading
            onClicked: screen.submit()
        }
    }
}
