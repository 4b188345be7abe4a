import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.Theme

// A row of the conversation that somebody has said, as wide as the list. `offersActions` is for the last row, while
// nothing runs and no change waits.
Item {
    id: bubble

    required property var record // an AssistantRow
    property bool offersActions: false
    property bool inSheet: false
    property bool stoppedEarly: false // a failed reply has proposed changes all the same
    property var progress // of the reply that is being written, an AssistantProgress
    readonly property bool isUser: record.kind === Assistant.UserRow

    signal editRequested(string text)
    signal actionRequested(int action) // a ReplyAction

    implicitWidth: 320
    implicitHeight: frame.height

    Rectangle {
        id: frame
        x: bubble.isUser ? bubble.width - width : 0
        width: words.width + 28
        height: words.height + 20
        radius: 16
        color: bubble.isUser ? Theme.primary : Theme.raisedFill

        TamiroParagraph {
            id: words
            x: 14
            y: 10
            width: Math.min(implicitWidth, bubble.width * 0.8 - 28)
            text: bubble.record.text
            color: bubble.isUser ? Theme.onPrimary : Theme.onSurface
        }
    }
}
