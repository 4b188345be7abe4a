import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.Theme

// A row of the conversation that somebody has said, as wide as the list. `offersActions` is for the last row, while
// nothing runs and no change waits. What a row doesn't have isn't made: conversations are long.
Item {
    id: bubble

    required property var record // an AssistantRow
    property bool offersActions: false
    property bool ready: true // for them
    property real seenFrom: 0 // what is in view, from the upper edge on
    property real seenTo: Infinity
    property bool inSheet: false // there, no other conversation can be begun
    property bool stoppedEarly: false // a failed reply has proposed changes all the same
    property var progress // of the reply that is being written, an AssistantProgress

    readonly property bool isUser: record.kind === Assistant.UserRow
    readonly property int status: record.status
    readonly property bool isFailed: !isUser && status === Assistant.Failed
    readonly property bool isStreaming: !isUser && status === Assistant.Streaming
    readonly property bool isFinished: !isUser && (status === Assistant.Complete || status === Assistant.Truncated)
    readonly property bool hasText: /\S/.test(record.text)
    readonly property real room: Math.floor(width * 0.8) - 2 * frame.padding
    readonly property real textWidth: words.width

    signal editRequested(var message)
    signal actionRequested(int action) // a ReplyAction

    implicitWidth: 320
    implicitHeight: frame.height + (actions.active ? actions.height : 0)

    component Part: Loader {
        visible: active // one that is no longer needed keeps its size
    }

    Rectangle {
        id: frame
        readonly property int padding: 14
        property real widest: 0 // so far: a reply doesn't get narrower while it arrives

        x: bubble.isUser ? bubble.width - width : 0
        width: Math.max(content.width, bubble.isStreaming ? Math.min(widest, bubble.room) : 0) + 2 * padding
        height: content.height + 2 * (padding - 2)
        radius: 16
        color: bubble.isUser ? Theme.primary : Theme.raisedFill

        Column {
            id: content
            x: frame.padding
            y: frame.padding - 2
            spacing: 10
            onWidthChanged: frame.widest = Math.max(frame.widest, width)

            Part {
                id: words
                // A failure without an engine has its text as its detail.
                active: bubble.hasText && (!bubble.isFailed || bubble.record.hasEngine)
                sourceComponent: bubble.isUser ? question : reply
            }
            Part {
                active: bubble.isUser && (bubble.record.photos.length > 0 || bubble.record.files.length > 0)
                x: content.width - width
                sourceComponent: SentAttachments {
                    record: bubble.record
                    room: bubble.room
                }
            }
            Part {
                active: bubble.isFinished && bubble.record.evidence.length > 0
                sourceComponent: DictionaryEvidence {
                    maximumWidth: bubble.room
                    record: bubble.record
                }
            }
            Part {
                active: bubble.isFinished && bubble.record.webSearch
                sourceComponent: WebSources {
                    maximumWidth: bubble.room
                    record: bubble.record
                }
            }
            Part {
                active: !bubble.isUser && bubble.status !== Assistant.Complete
                sourceComponent: ReplyState { message: bubble }
            }
        }
    }
    Component {
        id: question
        TamiroParagraph {
            width: Math.min(Math.ceil(implicitWidth), bubble.room)
            text: bubble.record.text
            color: Theme.onPrimary
        }
    }
    Component {
        id: reply
        AssistantMarkdown {
            maximumWidth: bubble.room
            text: bubble.record.text
            seenFrom: bubble.seenFrom - content.y
            seenTo: bubble.seenTo - content.y
            complete: bubble.status === Assistant.Complete
            sources: bubble.isFinished && bubble.record.webSearch ? bubble.record.webSources : []
        }
    }
    Loader {
        id: actions
        x: bubble.isUser ? bubble.width - width : 0
        y: frame.height
        height: 36
        active: bubble.hasText && !bubble.isFailed && !bubble.isStreaming
        asynchronous: true // the list goes on scrolling
        visible: status === Loader.Ready // half made, its buttons lie on top of each other
        sourceComponent: MessageActionRow {
            record: bubble.record
            onEditRequested: message => bubble.editRequested(message)
        }
    }
}
