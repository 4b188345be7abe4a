import QtQuick
import Tamiro.Core
import Tamiro.Guide
import Tamiro.L10n
import Tamiro.Theme

// How to look words up in the browser, step by step.
SettingsPage {
    id: screen

    readonly property var section: BrowserGuide.section()

    objectName: "safari-guide-screen"
    title: L10n.t("manual.safari.headerTitle")
    spacing: 20

    TamiroParagraph {
        width: parent.width
        text: L10n.t("manual.safari.intro")
        color: Theme.mutedText
    }
    AdvancedDisclosure {
        width: parent.width
        bottomPadding: 0
        key: "safari-guide-troubleshooting-toggle"
        title: L10n.t("manual.safari.troubleshootingTitle")

        Column {
            topPadding: 8
            spacing: 12
            GuideStep {
                title: L10n.t("manual.safari.missingExtensionTitle")
                body: L10n.t("manual.safari.missingExtensionBody")
            }
            GuideStep {
                title: L10n.t("manual.safari.permissionRequiredTitle")
                body: L10n.t("manual.safari.permissionRequiredBody")
            }
            GuideStep {
                title: L10n.t("manual.safari.reloadedTitle")
                body: L10n.t("manual.safari.reloadedBody")
            }
        }
    }
    Repeater {
        model: screen.section.steps
        GuideStep {
            required property var modelData
            required property int index
            title: L10n.t("manual.safari.stepTitle", { number: index + 1, title: L10n.t(modelData.title) })
            body: L10n.t(modelData.body)
            screenshot: modelData.screenshot
            followUp: modelData.followUp.empty ? "" : L10n.t(modelData.followUp)
        }
    }
    Repeater {
        model: screen.section.extraSteps
        GuideStep {
            required property var modelData
            title: L10n.t(modelData.title)
            body: L10n.t(modelData.body)
            screenshot: modelData.screenshot
            followUp: modelData.followUp.empty ? "" : L10n.t(modelData.followUp)
        }
    }
}
