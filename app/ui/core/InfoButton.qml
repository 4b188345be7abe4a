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
        Rectangle {
            property string text // a line for each paragraph
            implicitWidth: 280
            implicitHeight: paragraphs.height + 24
            radius: Theme.controlRadius
            color: Theme.cardBackground
            border.width: 1
            border.color: Theme.outline

            TamiroShadow { anchors.fill: parent; z: -1 }
            Column {
                id: paragraphs
                x: 12
                y: 12
                width: parent.width - 24
                spacing: 8

                Repeater {
                    model: text.split("\n")
                    TamiroParagraph {
                        required property string modelData
                        width: paragraphs.width
                        text: modelData
                        style: Theme.bodySmall
                        leading: 1.6
                    }
                }
            }
        }
    }
}
