import QtQuick
import Tamiro.Auth
import Tamiro.Core
import Tamiro.L10n

// Reminds a signed-in user whose e-mail address is not verified yet, until it is or the user waves it away.
TamiroNoticeCard {
    property bool wavedAway: false

    visible: !wavedAway && signedIn.state.user?.emailVerified === false
    message: L10n.t("auth.verifyEmailTitle")
    variant: TamiroNoticeVariant.Warning
    radius: 0 // a strip along the edge
    dismissible: true
    dismissKey: "email-banner-dismiss"
    onDismissed: wavedAway = true

    SignedIn { id: signedIn }
    MouseArea { // what lies below takes no clicks
        z: -1
        anchors.fill: parent
    }
}
