import QtQuick
import Tamiro.Auth
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// Opens one of the `PolicyPages` in the browser.
TextLink {
    property url address

    text: address === PolicyPages.termsUrl ? L10n.t("privacy.termsLink") : L10n.t("privacy.policyLink")
    underline: true
    font: Theme.weighted(Theme.labelLarge, 600)
    onClicked: Qt.openUrlExternally(address)
}
