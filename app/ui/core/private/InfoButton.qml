import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// Opens an explanation beside it.
Pressable {
    id: button

    property string info
    property string sectionTitle

    implicitWidth: 24
    implicitHeight: 24
    text: sectionTitle + " — " + L10n.t("settings.quiz.infoLabel")
    Keys.onSpacePressed: accessiblePressAction()
    onPressed: explain(pressX, pressY) // not on release: the popover is there as soon as it is asked for

    function accessiblePressAction() { explain(width / 2, height) }
    function explain(x, y) { Overlays.showAnchoredPopover(mapToItem(null, x, y), card, { text: info }) }

    background: Rectangle {
        radius: width / 2
        color: button.lit ? Qt.alpha(Theme.onSurface, 0.08) : "transparent"
        FocusRing { control: button; controlRadius: 12; distance: 0 }
    }
    TamiroIcon {
        anchors.centerIn: parent
        name: "info-circle"
        size: 16
    }
    Component {
        id: card
        PopoverCard {
            id: explanation
            property string text // a line for each paragraph
            label: text

            Column {
                id: paragraphs
                width: parent.width
                padding: 11
                spacing: 8

                Repeater {
                    model: explanation.text.split("\n")
                    TamiroParagraph {
                        required property string modelData
                        width: paragraphs.width - 22
                        text: modelData
                        style: Theme.bodySmall
                        leading: 1.6
                        Accessible.ignored: true // said when the card opens
                    }
                }
            }
        }
    }
}
