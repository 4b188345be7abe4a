import QtQuick
import QtQuick.Templates as T
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.Theme

// Code, a table or a formula, which scrolls sideways where it finds no room.
Rectangle {
    id: root

    property alias block: words.block
    property alias reply: words.reply
    readonly property bool isCode: block.kind === ReplyBlockKind.Code
    readonly property int padding: isCode ? 12 : 0

    implicitHeight: words.height + 2 * padding
    radius: Theme.controlRadius
    color: isCode ? Qt.alpha(Theme.onSurface, 0.06) : "transparent"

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
            width: Math.max(root.width - 2 * root.padding, root.isCode ? naturalWidth : leastWidth)
            wrapMode: root.isCode ? TextEdit.NoWrap : TextEdit.Wrap
        }
        T.ScrollBar.horizontal: TamiroScrollBar {}
    }
}
