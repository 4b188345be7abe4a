import QtQuick
import Tamiro.AskAi
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// Takes the user's own key for a provider. Closes with true when one was saved.
FocusScope {
    id: sheet

    required property string provider // "openai" or "claude"
    required property var words // of the provider, for the texts
    property string currentMaskedKey
    property bool missingReason: false

    property bool editedSinceSubmit: false
    readonly property bool checking: setup.state.isChecking
    readonly property string problem: editedSinceSubmit ? "" : L10n.t(setup.state.problem, words)
    readonly property string typed: field.text.trim()

    function submit() {
        if (!field.text || checking)
            return;
        editedSinceSubmit = false;
        setup.notifier.submit(field.text, provider);
    }
    function openGuide() {
        if (!Qt.openUrlExternally(AskAi.keyGuide(provider)))
            Overlays.showTamiroNotice(L10n.t("openAiKey.guideLinkFailed"), TamiroNoticeVariant.Warning);
    }

    implicitHeight: content.implicitHeight + bar.implicitHeight

    ApiKeySetup {
        id: setup
        onStateChanged: {
            if (state.isSaved || state.isAbandoned) {
                field.text = "";
                sheet.Overlays.close(state.isSaved);
            }
        }
    }
    SheetContent {
        id: content
        focus: true
        width: parent.width
        height: parent.height - bar.height
        spacing: 16
        title: L10n.t("openAiKey.title", { label: sheet.words.label })
        description: sheet.missingReason ? L10n.t("openAiKey.reasonMissing")
            : sheet.currentMaskedKey ? L10n.t("openAiKey.current", { masked: sheet.currentMaskedKey }) : ""

        FormTextField {
            id: field
            width: parent.width
            label: L10n.t("openAiKey.fieldLabel")
            hint: L10n.t("openAiKey.fieldHint", { prefix: sheet.words.prefix })
            obscure: true
            keyMode: true
            keepsLine: true
            readOnly: sheet.checking
            fieldKey: "openai-key-input"
            input.focus: true
            message: sheet.problem || (!sheet.checking && sheet.typed.length >= 8
                ? L10n.t("openAiKey.fieldEcho", { last4: sheet.typed.slice(-4) }) : "")
            messageIsError: sheet.problem !== ""
            onTextChanged: sheet.editedSinceSubmit = true
            onSubmitted: sheet.submit()
        }
        NotKeptNotice { message: L10n.t("aiSetup.keyNotKept") }
        Column {
            width: parent.width
            spacing: 4

            TamiroParagraph {
                width: parent.width
                text: L10n.t("openAiKey.helpPaid", { vendor: sheet.words.vendor })
                style: Theme.bodySmall
                color: Theme.mutedText
            }
            TamiroParagraph {
                width: parent.width
                text: L10n.t("openAiKey.helpCheck", { vendor: sheet.words.vendor })
                style: Theme.bodySmall
                color: Theme.mutedText
            }
        }
        TamiroButton {
            objectName: "assistant-key-guide-open"
            kind: TamiroButton.Outline
            enabled: !sheet.checking
            text: L10n.t("openAiKey.guideShow")
            onClicked: sheet.openGuide()
        }
    }
    CtaBar {
        id: bar
        anchors.bottom: parent.bottom
        width: parent.width
        primary: TamiroButton {
            objectName: "openai-key-submit"
            enabled: field.text !== ""
            loading: sheet.checking
            text: sheet.checking ? L10n.t("openAiKey.checking") : L10n.t("openAiKey.submit")
            onClicked: sheet.submit()
        }
        secondary: TamiroButton {
            objectName: "openai-key-cancel"
            kind: TamiroButton.Outline
            text: L10n.t("common.cancel")
            onClicked: Overlays.close(false)
        }
    }
}
