import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.Theme

// A block of a reply with what it stands in: bars of quotations, markers of list items.
Item {
    id: root

    required property var record // a ShownBlock
    required property Item reply // the AssistantMarkdown
    readonly property int em: reply.style.pixelSize
    readonly property font style: record.kind !== ReplyBlockKind.Heading ? reply.style
        : heading(record.level === 1 ? 1.3 : record.level === 2 ? 1.2 : record.level === 3 ? 1.1 : 1)
    readonly property real gap: Math.round(record.gap * em)

    function heading(scale) {
        const font = Theme.weighted(reply.style, 700);
        font.pixelSize = Math.round(em * scale);
        return font;
    }

    width: parent?.width ?? 0
    height: gap + content.height

    Repeater {
        model: root.record.frames
        Item {
            required property var modelData
            x: modelData.x * root.em
            width: root.em * 1.6
            height: root.height

            Rectangle {
                visible: modelData.isQuote
                y: modelData.goesOn ? 0 : root.gap
                width: 3
                height: parent.height - y
                color: Theme.outline
            }
            TamiroText {
                visible: !modelData.isQuote && !modelData.icon
                y: root.gap + (content.item?.firstBaseline ?? 0) - baselineOffset
                width: root.em * 1.25
                horizontalAlignment: Text.AlignRight
                text: modelData.marker
                style: root.reply.style
                color: root.reply.color
            }
            TamiroIcon {
                visible: modelData.icon
                y: root.gap + (content.item?.firstBaseline ?? 0) - root.em
                name: modelData.icon
                size: Math.round(root.em * 1.15)
            }
        }
    }
    Loader {
        id: content
        x: root.record.indent * root.em
        y: root.gap
        width: root.width - x
        sourceComponent: {
            switch (root.record.kind) {
            case ReplyBlockKind.Rule: return rule;
            case ReplyBlockKind.Code:
            case ReplyBlockKind.Table:
            case ReplyBlockKind.Formula: return wide;
            }
            return text;
        }
    }
    Component {
        id: text
        ReplyText {
            block: root.record
            reply: root.reply
            style: root.style
        }
    }
    Component {
        id: wide
        WideReplyText {
            block: root.record
            reply: root.reply
        }
    }
    Component {
        id: rule
        Item {
            height: 9
            Rectangle {
                y: 4
                width: parent.width
                height: 1
                color: Theme.outline
            }
        }
    }
}
