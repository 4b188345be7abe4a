import QtQuick
import Tamiro.Auth
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// Stands before everything else while the signed-in user has yet to agree to the terms.
AuthBottomAnchored {
    id: screen

    property int chosenLevel: 0
    readonly property int jlptLevel: chosenLevel || (storedLevel.state.value ?? 0)

    label: L10n.t("consent.title")
    cappedGap: true

    ConsentAction { id: consent }
    SignOutAction { id: signingOut }
    ConsentLevel { id: storedLevel }

    AuthBranding { subtitle: L10n.t("consent.title") }
    AuthSpacer { size: 12 }
    TamiroParagraph {
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        text: L10n.t("consent.description")
        color: Theme.mutedText
    }
    AuthSpacer { weight: 1 }
    JlptSelector {
        keyPrefix: "consent"
        level: screen.jlptLevel
        onSelected: level => screen.chosenLevel = level
    }
    AuthSpacer { size: 20 }
    ConsentCheckboxRow {
        id: terms
        checkboxKey: "consent-terms-checkbox"
        label: L10n.t("auth.termsAgree")
        address: PolicyPages.termsUrl
        linkKey: "policy-terms-link"
        onClicked: marked = !marked
    }
    AuthSpacer { size: 8 }
    ConsentCheckboxRow {
        id: privacy
        checkboxKey: "consent-privacy-checkbox"
        label: L10n.t("auth.privacyAgree")
        address: PolicyPages.privacyUrl
        linkKey: "policy-privacy-link"
        onClicked: marked = !marked
    }
    AuthSpacer { size: 32 }
    TamiroButton {
        objectName: "consent-submit"
        width: parent.width
        text: L10n.t("consent.submit")
        enabled: terms.marked && privacy.marked
        loading: consent.state.loading
        onClicked: consent.notifier.submit(screen.jlptLevel).then(screen, null,
            () => Overlays.showTamiroNotice(L10n.t("consent.failed"), TamiroNoticeVariant.Warning))
    }
    AuthSpacer { size: 12 }
    TamiroButton {
        objectName: "consent-signout"
        width: parent.width
        kind: TamiroButton.Outline
        text: L10n.t("consent.signOut")
        enabled: !consent.state.loading
        loading: signingOut.state.loading
        onClicked: signingOut.notifier.signOut()
    }
    AuthSpacer { size: 32 }
}
