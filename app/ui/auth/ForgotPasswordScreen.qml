import QtQuick
import Tamiro.Auth
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing
import Tamiro.Theme

// Asks for the mail with which a forgotten password can be set anew, and tells when it was sent.
AuthBottomAnchored {
    id: screen

    property bool sent: false
    property int cooldown: 0 // seconds until the mail may be asked for again

    function submit() {
        request.notifier.submit(email.address).then(screen, () => {
            sent = true;
            cooldown = 60;
            second.restart();
        });
    }

    label: L10n.t("auth.forgotPassword")
    cappedGap: true
    Component.onCompleted: email.input.forceActiveFocus()

    ForgotPasswordAction { id: request }
    Timer {
        id: second
        interval: 1000
        repeat: true
        onTriggered: {
            screen.cooldown -= 1;
            running = screen.cooldown > 0;
        }
    }

    AuthBranding { subtitle: L10n.t("auth.forgotPassword") }
    AuthSpacer { size: 24 }
    Item {
        width: parent.width
        height: screen.sent ? confirmation.height : form.height

        Column {
            id: form
            objectName: "request"
            width: parent.width
            opacity: screen.sent ? 0 : 1
            visible: opacity > 0
            enabled: !screen.sent
            Behavior on opacity { CrossFade {} }

            TamiroParagraph {
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                text: L10n.t("auth.forgotPasswordDesc")
                color: Theme.mutedText
            }
            AuthSpacer { size: 24 }
            EmailField {
                id: email
                fieldKey: "forgot-password-email-input"
                onSubmitted: if (send.enabled && !send.loading)
                    screen.submit()
            }
            AuthSpacer { size: 32 }
            TamiroButton {
                id: send
                objectName: "forgot-password-submit"
                width: parent.width
                text: L10n.t("auth.sendResetLink")
                enabled: AuthValidation.isValidEmail(email.text)
                loading: request.state.loading
                onClicked: screen.submit()
            }
            AuthSpacer { size: 12 }
            AuthTextLink {
                objectName: "forgot-password-back-to-login"
                anchors.horizontalCenter: parent.horizontalCenter
                text: L10n.t("auth.backToLogin")
                onClicked: Navigator.go("/login")
            }
        }
        Column {
            id: confirmation
            objectName: "sent"
            width: parent.width
            opacity: screen.sent ? 1 : 0
            visible: opacity > 0
            Behavior on opacity { CrossFade {} }

            News { message: screen.sent ? L10n.t("auth.emailSentTitle") : "" }
            MailCard {
                title: L10n.t("auth.emailSentTitle")
                description: L10n.t("auth.emailSentDesc", { email: email.address })
                hint: L10n.t("auth.emailSentHint")

                AuthSpacer { size: 20 }
                AuthTextLink {
                    anchors.horizontalCenter: parent.horizontalCenter
                    objectName: "forgot-password-resend"
                    text: screen.cooldown > 0 ? L10n.t("auth.resendCooldown", { n: screen.cooldown }) : L10n.t("auth.resend")
                    enabled: screen.cooldown === 0 && !request.state.loading
                    onClicked: screen.submit()
                }
            }
            AuthSpacer { size: 24 }
            TamiroButton {
                objectName: "forgot-password-back-to-login-sent"
                width: parent.width
                kind: TamiroButton.Secondary
                text: L10n.t("auth.backToLogin")
                onClicked: Navigator.go("/login")
            }
        }
    }
    AuthSpacer { size: 32 }

    component CrossFade: NumberAnimation { duration: Theme.reducedMotion ? 0 : 350 }
}
