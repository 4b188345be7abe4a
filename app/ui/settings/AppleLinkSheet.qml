import Tamiro.L10n
import Tamiro.Settings

AccountLinkSheet {
    keyPrefix: "apple-link"
    description: L10n.t("settings.profile.appleConfirmPasswordHint")
    linked: L10n.t("settings.profile.appleLinked")
    shouldClose: failure => AccountError.appleLinkShouldCloseSheet(failure)
    link: AppleLinkAction {}
}
