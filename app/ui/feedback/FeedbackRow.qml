import QtQuick
import Tamiro.Core
import Tamiro.Feedback
import Tamiro.L10n
import Tamiro.Theme

// One thing that the user has sent us.
Item {
    id: row

    property var item // an AuthoredFeedbackHistoryItem
    property bool isLast: false

    readonly property string kind: L10n.t(FeedbackTexts.kindLabel(item.kind))
    readonly property string about: {
        const detail = FeedbackTexts.detailLabel(item);
        const date = Kit.shortTamiroDate(item.createdAt, L10n.language);
        return [date, item.subject ? kind : "", detail.empty ? "" : L10n.t(detail, { days: item.detail })]
            .filter(part => part).join(" · ");
    }

    objectName: item.id
    implicitHeight: column.height + 32

    Column {
        id: column
        y: 16
        width: parent.width
        spacing: 4

        Item {
            width: parent.width
            height: Math.max(names.height, badge.height)

            Column {
                id: names
                width: badge.x - 12
                spacing: 2

                TamiroText {
                    width: parent.width
                    text: row.item.subject || row.kind
                    style: Theme.titleMedium
                    wrapMode: Text.Wrap
                }
                TamiroText {
                    width: parent.width
                    visible: text && text !== row.item.subject
                    text: row.item.reading ?? ""
                    style: Theme.bodySmall
                    color: Theme.mutedText
                }
            }
            TamiroBadge {
                id: badge
                anchors.right: parent.right
                label: L10n.t(FeedbackTexts.statusLabel(row.item.status))
            }
        }
        TamiroText {
            width: parent.width
            text: row.about
            style: Theme.bodySmall
            color: Theme.mutedText
            wrapMode: Text.Wrap
        }
        TamiroParagraph {
            width: parent.width
            visible: text
            text: row.item.note ?? ""
            style: Theme.bodyMedium
        }
    }
    Rectangle {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 1
        visible: !row.isLast
        color: Theme.outline
    }
}
