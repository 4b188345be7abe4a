import QtQuick
import Tamiro.Assistant
import Tamiro.L10n
import Tamiro.Theme

// The text of a block of a reply.
ReplyTextLayer {
    id: words

    required property Item reply // the AssistantMarkdown
    property font style: reply.style
    property alias wrapMode: edit.wrapMode
    readonly property real naturalWidth: edit.contentWidth

    implicitHeight: edit.height
    height: edit.height
    document: edit.textDocument
    font: style
    citationFont: Theme.labelSmall
    color: reply.color
    language: L10n.language
    Accessible.role: Accessible.StaticText
    Accessible.name: spokenText

    TextEdit {
        id: edit
        width: words.width
        readOnly: true
        selectByMouse: true
        wrapMode: TextEdit.Wrap
        font: words.style
        color: words.color
        selectionColor: Qt.alpha(Theme.accent, 0.35)
        selectedTextColor: color
        Accessible.ignored: true
        Keys.onPressed: event => {
            event.accepted = event.matches(StandardKey.Copy) && selectionStart < selectionEnd;
            if (event.accepted)
                words.copy(selectionStart, selectionEnd);
        }
    }
    Repeater {
        model: words.buttons
        ReplyTextButton {
            readonly property rect place: words.places[index] ?? Qt.rect(0, 0, 0, 0)
            reply: words.reply
            x: place.x
            y: place.y
            width: place.width
            height: place.height
        }
    }
}
