import QtQuick
import Tamiro.AskAi
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// What is sent to a provider, before one of its models is used. Closes with true when the user agrees.
FocusScope {
    id: sheet

    required property string provider // "openai" or "claude"
    required property string model
    required property string scanModel
    readonly property bool isClaude: provider === "claude"

    implicitHeight: Math.min(content.implicitHeight + bar.implicitHeight, Window.height * 0.85)

    component Section: Column {
        property alias title: title.text
        property string text
        default property alias items: body.data

        width: parent.width
        topPadding: 12
        spacing: 4

        TamiroParagraph {
            id: title
            width: parent.width
            style: Theme.titleSmall
            font.weight: 600
            Accessible.role: Accessible.Heading
        }
        Column {
            id: body
            width: parent.width
            spacing: 4
        }
        TamiroParagraph {
            width: parent.width
            visible: text
            text: parent.text
        }
    }
    component Bullet: Row {
        property alias text: text.text

        width: parent.width

        TamiroParagraph {
            id: dot
            text: "·  "
            Accessible.ignored: true
        }
        TamiroParagraph {
            id: text
            width: parent.width - dot.width
        }
    }

    SheetContent {
        id: content
        objectName: "openai-consent-scroll"
        focus: true
        width: parent.width
        height: parent.height - bar.height
        title: L10n.t(sheet.isClaude ? "claudeConsent.title" : "openAiConsent.title")
        description: L10n.t(sheet.isClaude ? "claudeConsent.lead" : "openAiConsent.lead")

        Section {
            topPadding: 4
            title: L10n.t(sheet.isClaude ? "claudeConsent.whoTitle" : "openAiConsent.whoTitle")
            text: L10n.t(sheet.isClaude ? "claudeConsent.selectedModelBody" : "openAiConsent.selectedModelBody",
                         { model: sheet.model, scanModel: sheet.scanModel })
        }
        Section {
            title: L10n.t(sheet.isClaude ? "claudeConsent.whatTitle" : "openAiConsent.whatTitle")

            Bullet { text: L10n.t(sheet.isClaude ? "claudeConsent.what1" : "openAiConsent.what1") }
            Bullet { text: L10n.t(sheet.isClaude ? "claudeConsent.whatAttachments" : "openAiConsent.whatAttachments") }
            Bullet { text: L10n.t(sheet.isClaude ? "claudeConsent.what2" : "openAiConsent.what2") }
            Bullet { text: L10n.t(sheet.isClaude ? "claudeConsent.what3" : "openAiConsent.what3") }
            Bullet { text: L10n.t(sheet.isClaude ? "claudeConsent.what4" : "openAiConsent.what4") }
            Bullet { text: L10n.t(sheet.isClaude ? "claudeConsent.what5" : "openAiConsent.what5") }
            Bullet { text: L10n.t(sheet.isClaude ? "claudeConsent.what6" : "openAiConsent.what6") }
        }
        Section {
            title: L10n.t(sheet.isClaude ? "claudeConsent.costTitle" : "openAiConsent.costTitle")
            text: L10n.t(sheet.isClaude ? "claudeConsent.costBody" : "openAiConsent.costBody")
        }
        Section {
            title: L10n.t(sheet.isClaude ? "claudeConsent.termsTitle" : "openAiConsent.termsTitle")
            text: L10n.t(sheet.isClaude ? "claudeConsent.termsBody" : "openAiConsent.termsBody")
        }
        Section {
            title: L10n.t(sheet.isClaude ? "claudeConsent.keyTitle" : "openAiConsent.keyTitle")
            text: L10n.t(sheet.isClaude ? "claudeConsent.keyBody" : "openAiConsent.keyBody")
        }
        Section {
            title: L10n.t(sheet.isClaude ? "claudeConsent.sameTitle" : "openAiConsent.sameTitle")
            text: L10n.t(sheet.isClaude ? "claudeConsent.sameBody" : "openAiConsent.sameBody")
        }
        Section {
            title: L10n.t(sheet.isClaude ? "claudeConsent.stopTitle" : "openAiConsent.stopTitle")
            text: L10n.t(sheet.isClaude ? "claudeConsent.stopBody" : "openAiConsent.stopBody")
        }
    }
    CtaBar {
        id: bar
        anchors.bottom: parent.bottom
        width: parent.width
        primary: TamiroButton {
            objectName: "openai-consent-agree"
            text: L10n.t(sheet.isClaude ? "claudeConsent.agree" : "openAiConsent.agree")
            onClicked: Overlays.close(true)
        }
        secondary: TamiroButton {
            objectName: "openai-consent-decline"
            kind: TamiroButton.Outline
            text: L10n.t(sheet.isClaude ? "claudeConsent.decline" : "openAiConsent.decline")
            onClicked: Overlays.close(false)
        }
    }
}
