import QtQuick
import Tamiro.Core
import Tamiro.GameOcr
import Tamiro.L10n
import Tamiro.Theme

// A line of a profile's history. It opens to show all of it, and what can be done with it.
FocusScope {
    id: row
    objectName: "game-profile-history-item-" + record.id

    required property var record // an OcrObservation
    required property int index
    property string time
    property string aiText
    property bool aiAvailable: false
    property bool aiBusy: false
    property bool open: false
    readonly property string text: record.text || aiText

    signal toggled
    signal imageAsked
    signal aiAsked
    signal lookedUp(string text)
    signal explained

    implicitHeight: column.height
    onActiveFocusChanged: if (activeFocus)
        ListView.view.currentIndex = index

    Column {
        id: column
        width: parent.width

        CardButton {
            objectName: "game-profile-history-open-" + row.record.id
            width: parent.width
            implicitHeight: texts.height + 24
            focus: true
            focusPolicy: Qt.ClickFocus
            text: row.record.regionLabel + ", " + summary.text
            Accessible.description: L10n.t(row.open ? "common.hide" : "common.show")
            onClicked: row.toggled()

            Column {
                id: texts
                x: 16; y: 12
                width: parent.width - 56
                spacing: 4

                TamiroText {
                    width: parent.width
                    text: row.record.regionLabel
                    style: Theme.titleSmall
                }
                TamiroText {
                    id: summary
                    width: parent.width
                    text: L10n.t("gameOcr.profileTargetLabel", { kind: row.time, label: row.text || L10n.t("gameOcr.profileNoText") })
                    style: Theme.bodySmall
                    color: Theme.mutedText
                    wrapMode: Text.Wrap
                    maximumLineCount: 2
                }
            }
            TamiroIcon {
                anchors { right: parent.right; rightMargin: 14; verticalCenter: parent.verticalCenter }
                name: row.open ? "chevron-up" : "chevron-down"
                color: Theme.mutedText
            }
        }
        Loader {
            width: parent.width
            active: row.open
            visible: active
            sourceComponent: Column {
                padding: 16
                topPadding: 10
                bottomPadding: 12
                spacing: 8

                SelectableText {
                    width: parent.width - 32
                    visible: text
                    text: row.record.text
                }
                TamiroText {
                    visible: row.aiText
                    text: L10n.t("gameOcr.profileAiResult")
                    style: Theme.labelLarge
                    color: Theme.mutedText
                }
                SelectableText {
                    width: parent.width - 32
                    visible: text
                    text: row.aiText
                }
                Flow {
                    width: parent.width - 32
                    spacing: 8

                    component Action: TamiroButton { kind: TamiroButton.Chip }

                    Action {
                        objectName: "game-profile-history-image-" + row.record.id
                        visible: row.record.imageId
                        icon.name: "photo"
                        text: L10n.t("gameOcr.profileHistoryImage")
                        onClicked: row.imageAsked()
                    }
                    Action {
                        objectName: "game-profile-history-ai-" + row.record.id
                        visible: row.record.imageId && row.aiAvailable
                        enabled: !row.aiBusy
                        icon.name: "sparkles"
                        text: L10n.t("gameOcr.aiRead")
                        onClicked: row.aiAsked()
                    }
                    Action {
                        objectName: "game-profile-history-dictionary-" + row.record.id
                        visible: row.text
                        icon.name: "search"
                        text: L10n.t("gameOcr.lookup")
                        onClicked: row.lookedUp(row.text)
                    }
                    Action {
                        objectName: "game-profile-history-context-" + row.record.id
                        visible: row.text && row.aiAvailable
                        icon.name: "message"
                        text: L10n.t("gameOcr.profileAskContext")
                        onClicked: row.explained()
                    }
                }
            }
        }
    }
}
