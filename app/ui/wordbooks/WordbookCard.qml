import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme
import Tamiro.Wordbooks

// One wordbook of a list: the user's, one they subscribe to, or another learner's with the name of its owner.
CardButton {
    id: card

    required property var wordbook // a WordbookResponse or a SharedWordbookResponse
    property bool subscribed: false
    readonly property string ownerNickname: wordbook.ownerNickname ?? ""

    implicitHeight: column.height + 24
    text: wordbook.name
    Accessible.description: [subscribed ? badge.label : "", ...(wordbook.tags.length ? wordbook.tags : [noTags.text]), count.text, owner.text]
        .filter(part => part).join(", ")

    Column {
        id: column
        x: 16
        y: 12
        width: card.width - 32
        spacing: 6

        Item {
            width: parent.width
            height: name.height

            TamiroText {
                id: name
                width: Math.min(implicitWidth, parent.width - (badge.visible ? badge.width + 8 : 0))
                text: card.wordbook.name
                style: Theme.titleMedium
            }
            TamiroBadge {
                id: badge
                x: name.width + 8
                anchors.verticalCenter: parent.verticalCenter
                visible: card.subscribed
                icon: "refresh"
                label: L10n.t("wordbooks.subscribed")
            }
        }
        Flow {
            width: parent.width
            spacing: 6

            Repeater {
                model: card.wordbook.tags
                TamiroBadge {
                    required property string modelData
                    label: modelData
                    maximumWidth: column.width
                }
            }
            TamiroText {
                id: noTags
                visible: card.wordbook.tags.length === 0
                text: L10n.t("wordbooks.noTags")
                style: Theme.bodySmall
                color: Theme.mutedText
            }
            TamiroText {
                id: count
                text: L10n.t("wordbooks.wordCount", { n: card.wordbook.wordCount })
                style: Theme.bodySmall
                color: Theme.mutedText
            }
        }
        TamiroText {
            id: owner
            width: parent.width
            visible: text
            text: card.ownerNickname ? L10n.t("wordbooks.ownerImportCount",
                { count: card.wordbook.importCount ?? 0, nickname: card.ownerNickname }) : ""
            style: Theme.bodySmall
            color: Theme.mutedText
        }
    }
}
