import QtQuick
import Tamiro.Auth
import Tamiro.L10n

SocialSignInButton {
    icon.name: "brand-google"
    text: L10n.t("auth.continueWithGoogle")
    unavailableText: L10n.t("auth.googleProdOnly")
    available: googleAvailable.state === true

    GoogleAuthAvailable { id: googleAvailable }
}
