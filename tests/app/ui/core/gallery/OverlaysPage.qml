import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

GalleryPage {
    id: page
    focused: chosen
    component Frame: Rectangle {
        default property alias content: holder.data
        width: holder.width + 48
        height: holder.height + 48
        radius: 12
        color: Theme.surface
        border.color: Theme.outline
        Item {
            id: holder
            anchors.centerIn: parent
            width: children[0].implicitWidth
            height: children[0].implicitHeight
        }
    }

    GalleryPiece {
        title: "Notices"
        TamiroNoticeCard { width: 420; message: L10n.t("common.done"); variant: TamiroNoticeVariant.Info }
        TamiroNoticeCard { width: 420; message: L10n.t("common.loadFailed"); variant: TamiroNoticeVariant.Warning }
        TamiroNoticeCard {
            width: 420
            message: L10n.t("common.unsavedChangesDescription") + " " + L10n.t("common.unsavedChangesTitle") + "."
            variant: TamiroNoticeVariant.Warning
            dismissible: true
        }
    }
    GalleryPiece {
        title: "Dialogs"
        Frame {
            ConfirmDialog {
                title: L10n.t("common.unsavedChangesTitle")
                message: L10n.t("common.unsavedChangesDescription")
                confirmLabel: L10n.t("common.leave")
            }
        }
        Frame {
            ConfirmDialog {
                title: L10n.t("settings.deleteAccountTitle")
                message: L10n.t("settings.deleteAccountDesc")
                confirmLabel: L10n.t("settings.deleteAccountConfirm")
                destructive: true
                icon: "trash"
            }
        }
        Frame {
            PromptDialog {
                title: L10n.t("assistant.sessionRenameTitle")
                hintText: L10n.t("assistant.sessionRenameHint")
                maxLength: 50
                inputKey: "input"
                confirmLabel: L10n.t("common.save")
                confirmKey: "save"
            }
        }
        Frame {
            TimePickerDialog { title: L10n.t("settings.quiz.dayStart"); hour: 7; minute: 5 }
        }
    }
    GalleryPiece {
        title: "Picker rows"
        Column {
            width: 440
            spacing: 8
            PickerSheetRow { text: "N5"; selected: false }
            PickerSheetRow { id: chosen; text: "N4"; selected: true; description: "Basic Japanese, as it is used every day by everybody" }
            PickerSheetRow { text: "N3"; selected: false; enabled: false }
        }
        Column {
            width: 440
            spacing: 8
            PickerSheetRow { text: "単語帳 1"; selected: true; multiSelect: true }
            PickerSheetRow { text: "単語帳 2"; selected: false; multiSelect: true; ButtonSpinner { color: Theme.mutedText } }
            PickerSheetRow {
                text: L10n.t("common.edit")
                icon.name: "pencil"
                TamiroText { text: "12"; style: Theme.bodySmall; color: Theme.mutedText }
            }
        }
    }
    GalleryPiece {
        title: "Reports"
        Frame {
            ContentReportSheet {
                width: 440
                height: implicitHeight
                title: L10n.t("dataError.title")
                description: L10n.t("dataError.description")
                reasons: [L10n.t("dataError.detailMeaning"), L10n.t("dataError.detailExample")]
                choice: 1
            }
        }
    }
    GalleryPiece {
        title: "Settings"
        Column {
            width: 440
            PickerRow { title: L10n.t("settings.quiz.dayStart"); options: []; valueLabel: "09:00"; icon.name: "clock" }
            PickerRow { title: L10n.t("settings.quiz.dayStart"); options: []; valueLabel: "09:00"; enabled: false; isLast: true }
        }
    }
    GalleryPiece {
        title: "Time"
        TimeField { title: L10n.t("settings.quiz.dayStart"); hour: 0; minute: 0 }
        TimeField { title: L10n.t("settings.quiz.dayStart"); hour: 21; minute: 5; enabled: false }
    }
}
