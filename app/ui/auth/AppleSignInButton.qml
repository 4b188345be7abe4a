import QtQuick
import Tamiro.Auth
import Tamiro.L10n

SocialSignInButton {
    icon.name: "brand-apple"
    text: L10n.t("auth.continueWithApple")
    unavailableText: L10n.t("auth.appleProdOnly")
    available: appleAvailable.state === true

    AppleAuthAvailable { id: appleAvailable }
}
