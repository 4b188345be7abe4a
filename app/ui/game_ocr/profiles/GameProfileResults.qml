import QtQuick
import QtQuick.Templates as T
import Tamiro.Core
import Tamiro.GameOcr
import Tamiro.L10n
import Tamiro.State
import Tamiro.Theme

// What the latest pass read in each region of the active profile, behind a line that opens.
Rectangle {
    id: panel

    property real maxHeight: 320 // of what scrolls
    property bool open: false
    readonly property bool usesAi: (profiles.state.active?.regions ?? []).some(region => region.aiMode !== "localOnly")

    visible: profiles.state.active !== undefined && profiles.state.latest.length > 0
    implicitWidth: 320
    implicitHeight: visible ? header.height + (body.item?.height ?? 0) : 0
    radius: Theme.cardRadius
    color: "transparent"
    border.color: Theme.outline

    GameProfiles { id: profiles }
    GameVocabulary { id: vocabulary }
    GameProfileAi { id: ai }

    Pressable {
        id: header
        objectName: "game-profile-results-toggle"
        width: panel.width
        implicitHeight: 44
        text: L10n.t("gameOcr.profileCurrent")
        Accessible.description: L10n.t(panel.open ? "common.hide" : "common.show")
        onClicked: panel.open = !panel.open

        background: Rectangle {
            radius: panel.radius
            color: header.lit ? Qt.alpha(Theme.onSurface, 0.05) : "transparent"
            FocusRing { control: header; controlRadius: panel.radius; distance: 0 }
        }
        TamiroText {
            anchors { left: parent.left; leftMargin: 16; right: chevron.left; rightMargin: 8; verticalCenter: parent.verticalCenter }
            text: header.text
            style: Theme.titleSmall
        }
        TamiroIcon {
            id: chevron
            anchors { right: parent.right; rightMargin: 14; verticalCenter: parent.verticalCenter }
            name: panel.open ? "chevron-up" : "chevron-down"
            color: Theme.mutedText
        }
    }
    Loader {
        id: body
        y: header.height
        width: panel.width
        active: panel.open && panel.visible
        sourceComponent: FocusScope {
            height: Math.min(panel.maxHeight, flickable.contentHeight)
            Keys.onPressed: event => event.accepted = flickable.contentHeight > height && scroller.takeKey(event)

            Flickable {
                id: flickable
                anchors.fill: parent
                clip: true
                contentHeight: column.height + 12
                boundsBehavior: Flickable.StopAtBounds
                T.ScrollBar.vertical: TamiroScrollBar {}

                ScrollToFocus {
                    id: scroller
                    flickable: flickable
                }
                Column {
                    id: column
                    x: 16
                    width: parent.width - 32

                    TamiroText {
                        width: parent.width
                        bottomPadding: 8
                        visible: panel.usesAi
                        text: profiles.state.aiBusy ? L10n.t("gameOcr.aiReading")
                            : L10n.t("gameOcr.profileAiCounts", {
                                requests: profiles.state.autoRequested,
                                succeeded: profiles.state.autoSucceeded,
                                skipped: profiles.state.autoSkipped
                            })
                        style: Theme.bodySmall
                        color: Theme.mutedText
                        wrapMode: Text.Wrap
                    }
                    Repeater {
                        model: RecordModel { records: profiles.state.latest }

                        GameRegionBlock {
                            width: column.width
                            aiAvailable: profiles.state.aiAvailable
                            aiReady: !profiles.state.aiBusy && ["idle", "running"].includes(profiles.state.phase)
                            onAiAsked: ai.readRegion(profiles.state.active, record.id)
                            onLookedUp: text => vocabulary.notifier.analyzeEdited(text)
                        }
                    }
                }
            }
        }
    }
}
