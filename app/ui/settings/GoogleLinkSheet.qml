import Tamiro.L10n
import Tamiro.Settings

AccountLinkSheet {
    keyPrefix: "google-link"
    description: L10n.t("settings.profile.confirmPasswordHint")
    linked: L10n.t("settings.profile.googleLinked")
    shouldClose: failure => AccountError.googleLinkShouldCloseSheet(failure)
    link: GoogleLinkAction {}
}
