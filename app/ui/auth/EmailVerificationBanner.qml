import QtQuick
import Tamiro.Auth
import Tamiro.Core
import Tamiro.L10n

// Reminds a signed-in user whose e-mail address is not verified yet, until it is or the user waves it away.
TamiroNoticeCard {
    property bool dismissed_: false

    visible: !dismissed_ && signedIn.state.user?.emailVerified === false
    message: L10n.t("auth.verifyEmailTitle")
    variant: TamiroNoticeVariant.Warning
    dismissible: true
    dismissKey: "email-banner-dismiss"
    onDismissed: dismissed_ = true

    SignedIn { id: signedIn }
}
