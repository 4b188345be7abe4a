import QtQuick
import QtQuick.Templates as T
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.Theme

// Code, a table or a formula, which scrolls sideways where it finds no room.
Item {
    id: root

    property alias block: words.block
    property alias reply: words.reply
    readonly property int em: reply.style.pixelSize
    readonly property int padding: block.isCode ? 12 : 0

    height: frame.y + frame.height

    Rectangle {
        id: frame
        x: root.block.indentAt(root.em)
        y: root.block.gapAt(root.em)
        width: root.width - x
        height: words.height + 2 * root.padding
        radius: Theme.controlRadius
        color: root.block.isCode ? Qt.alpha(Theme.onSurface, 0.06) : "transparent"

        Flickable {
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
                y: root.padding
                width: Math.max(frame.width - 2 * root.padding, root.block.isCode ? naturalWidth : leastWidth)
                framed: false
                wrapMode: root.block.isCode ? TextEdit.NoWrap : TextEdit.Wrap
            }
            T.ScrollBar.horizontal: TamiroScrollBar {}
        }
    }
}
