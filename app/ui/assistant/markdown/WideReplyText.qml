import QtQuick
import QtQuick.Templates as T
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.Theme

// Code, a table, or a text with formulas, which scrolls sideways where it finds no room.
Item {
    id: root

    property alias block: words.block
    property alias reply: words.reply
    readonly property int em: reply.style.pixelSize
    readonly property int padding: block.isCode ? 12 : 0

    implicitWidth: frame.x + 2 * padding + words.implicitWidth
    height: frame.y + frame.height

    Item {
        id: frame
        x: root.block.isWide ? root.block.indentAt(root.em) : 0
        y: root.block.isWide ? root.block.gapAt(root.em) : 0
        width: root.width - x
        height: words.y + words.height + (root.block.goesOn ? 0 : Math.max(root.padding, flickable.interactive ? 10 : 0))

        Item {
            anchors.fill: parent
            clip: root.block.continues || root.block.goesOn
            visible: root.block.isCode

            Rectangle {
                y: root.block.continues ? -radius : 0
                width: root.reply.width - frame.x
                height: parent.height - y + (root.block.goesOn ? radius : 0)
                radius: Theme.controlRadius
                color: Qt.alpha(Theme.onSurface, 0.06)
            }
        }
        Flickable {
            id: flickable
            anchors.fill: parent
            flickableDirection: Flickable.HorizontalFlick
            boundsBehavior: Flickable.StopAtBounds
            contentWidth: words.width + 2 * root.padding
            contentHeight: height
            clip: contentWidth > width
            interactive: contentWidth > width

            ReplyText {
                id: words
                x: root.padding
                y: root.block.continues ? 0 : root.padding
                width: Math.max(frame.width - 2 * root.padding, root.block.isCode ? naturalWidth : indent + leastWidth)
                lineWidth: root.block.isWide ? width : frame.width
                wrapMode: root.block.isCode ? TextEdit.NoWrap : TextEdit.Wrap
            }
            T.ScrollBar.horizontal: TamiroScrollBar {}
        }
    }
}
