import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// A message that waits until it can be sent.
Item {
    id: bubble

    required property var record // a QueuedMessage

    implicitWidth: 320
    implicitHeight: words.height

    TamiroParagraph {
        id: words
        width: parent.width
        text: bubble.record.text
        horizontalAlignment: Text.AlignRight
    }
}
