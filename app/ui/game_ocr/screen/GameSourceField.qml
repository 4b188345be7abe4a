import QtQuick
import Tamiro.Core
import Tamiro.GameOcr
import Tamiro.L10n
import Tamiro.Theme

// The recognized text, which the user may correct, with the controls for where it comes from and how reading goes.
Column {
    id: field

    property var profile
    property var profiles
    property string recognizedText
    property var recognition
    property var vocabulary
    property var can
    property bool keepsEdits: false // newer text waits for the user
    property real fieldHeight
    property alias text: area.text
    property alias edit: area.edit
    property alias applyButton: applyButton
    readonly property alias remark: message.text
    property string shownText // before the user changed it
    readonly property bool changed: differs && text.trim() !== shownText.trim()
    readonly property bool differs: text.trim() && text.trim() !== recognizedText.trim() // from what was looked up
    property bool ready: false

    // What there is to say about reading: of the profile, of a model that reads by itself, or of the screen.
    readonly property string profileFailure: profile || !hasStatus ? profiles.failure : ""
    readonly property string status: vocabulary.aiFailure || (recognition.status === "running" ? "" : recognition.status)
    readonly property bool hasStatus: status && (vocabulary.aiFailure || GameOcrMessages.gameOcrHasNativeMessage(status))
    readonly property bool needsModes: profileFailure === "otherProvider"
    readonly property bool lacksJapanese: (profileFailure || status) === "japanese_unavailable"
    readonly property var messageKey: profileFailure ? GameOcrMessages.gameProfileMessage(profileFailure)
        : hasStatus ? GameOcrMessages.gameOcrMessage(status) : undefined // a TextKey

    signal applied
    signal cleared
    signal importWished
    signal aiSettingsWished

    function showText(text) {
        ready = true;
        area.text = text;
        shownText = area.text; // which writes some characters in its own way
    }

    spacing: 4

    JapaneseSupport { id: japanese }
    Item {
        width: parent.width
        height: 40

        TamiroText {
            id: heading
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, actions.x - 8)
            text: L10n.t("gameOcr.ocrText")
            style: Theme.titleSmall
            Accessible.role: Accessible.Heading
        }
        TamiroText {
            anchors { left: heading.right; leftMargin: 8; right: actions.left; rightMargin: 8; baseline: heading.baseline }
            visible: text
            text: field.profile?.name ?? ""
            style: Theme.bodySmall
            color: Theme.mutedText

            HoverHandler { id: pointer }
            TamiroTooltip {
                visible: pointer.hovered && !!field.profile
                text: field.profile?.target.label ?? ""
            }
        }
        Row {
            id: actions
            anchors { right: parent.right; rightMargin: -11; verticalCenter: parent.verticalCenter } // icons end with the field

            GameProfileActions {
                id: profileActions
                anchors.verticalCenter: parent.verticalCenter
                enabled: !field.can.locked
                busy: field.can.live && !field.profile
                signedIn: field.can.signedIn
            }
            TamiroButton {
                objectName: "game-ocr-image-import"
                visible: !field.profile
                kind: TamiroButton.Ghost
                icon.name: "photo-plus"
                text: L10n.t("gameOcr.importImage")
                enabled: !field.can.locked && !field.vocabulary.liveAi
                onClicked: field.importWished()
            }
            TamiroButton {
                objectName: "game-ocr-text-clear"
                visible: !field.profile
                kind: TamiroButton.Ghost
                icon.name: "eraser"
                text: L10n.t("gameOcr.clear")
                enabled: !field.can.locked
                onClicked: field.cleared()
            }
        }
    }
    TamiroTextArea {
        id: area
        width: parent.width
        height: field.fieldHeight
        hint: L10n.t("gameOcr.ocrTextHint")
        enabled: !field.can.locked
        edit.objectName: "game-ocr-text-input"
        edit.Accessible.name: L10n.t("gameOcr.ocrText")

        LengthLimit { target: area.edit; maximum: 5000 } // in UTF-16 units, as lookups count
    }
    Item {
        width: parent.width
        height: Math.max(32, message.visible ? message.height + 12 : 0, remedy.visible ? remedy.height : 0)

        TamiroParagraph {
            id: message
            objectName: field.profileFailure ? "game-profile-status-message" : "game-ocr-status"
            anchors { left: parent.left; right: remedy.visible ? remedy.left : counter.left; rightMargin: 12; verticalCenter: parent.verticalCenter }
            visible: field.messageKey !== undefined || field.keepsEdits
            text: field.messageKey ? L10n.t(field.messageKey) : field.keepsEdits ? L10n.t("gameOcr.editsKept") : ""
            style: Theme.bodySmall
            leading: 1.35
            color: field.profileFailure ? Theme.errorText : Theme.mutedText
        }
        TamiroButton {
            id: remedy
            readonly property bool addsJapanese: field.lacksJapanese && japanese.state.canBeAdded

            objectName: addsJapanese ? "game-ocr-language-settings" : field.needsModes ? "game-profile-modes" : "game-ocr-ai-settings"
            anchors { right: counter.left; rightMargin: 12; verticalCenter: parent.verticalCenter }
            visible: addsJapanese || field.needsModes || GameOcrMessages.leadsToAiSettings(field.messageKey)
            kind: addsJapanese ? TamiroButton.Chip : TamiroButton.FramedIcon
            size: 32
            icon.name: addsJapanese ? "" : "settings"
            text: L10n.t(addsJapanese ? "languageSettings.open" : field.needsModes ? "gameOcr.profileAiHelp" : "gameOcr.aiSettings")
            onClicked: addsJapanese ? japanese.notifier.openSettings()
                : field.needsModes ? profileActions.chooseModesAgain() : field.aiSettingsWished()
        }
        TamiroText {
            id: counter
            anchors { right: applyButton.visible ? applyButton.left : parent.right; rightMargin: applyButton.visible ? 8 : 0; verticalCenter: parent.verticalCenter }
            text: Kit.characterCount(area.text) + "/5000"
            style: Theme.labelLarge
            color: Theme.mutedText
        }
        TamiroButton {
            id: applyButton
            objectName: "game-ocr-text-analyze"
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            visible: field.differs && field.can.signedIn
            kind: TamiroButton.FramedIcon
            size: 32
            icon.name: "list-search"
            text: L10n.t("gameOcr.applyEdits")
            enabled: !field.can.locked
            onClicked: field.applied()
        }
    }
}
