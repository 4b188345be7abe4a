import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Settings
import Tamiro.Theme

// The last failures, to be copied into a question to us.
SettingsPage {
    title: L10n.t("settings.errorLog")
    spacing: 12

    ErrorLogLines { id: log }

    TamiroButton {
        objectName: "error-log-copy-button"
        kind: TamiroButton.Outline
        icon.name: "copy"
        text: L10n.t("settings.errorLogCopy")
        enabled: log.state.length > 0
        onClicked: {
            log.notifier.copyAll();
            Overlays.showTamiroNotice(L10n.t("settings.errorLogCopied"));
        }
    }
    Repeater {
        model: log.state

        TamiroText {
            required property string modelData
            required property int index

            objectName: "error-log-entry-" + index
            width: parent.width
            text: modelData
            style: Theme.labelSmall
            color: Theme.mutedText
            wrapMode: Text.WrapAnywhere
            Accessible.name: L10n.t("common.diagnosticInfo") + ": " + modelData
        }
    }
    TamiroText {
        objectName: "error-log-empty"
        width: parent.width
        topPadding: 80
        visible: log.state.length === 0
        horizontalAlignment: Text.AlignHCenter
        text: L10n.t("settings.errorLogEmpty")
        color: Theme.mutedText
    }
}
