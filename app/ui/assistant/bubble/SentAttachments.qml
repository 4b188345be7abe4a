import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.State
import Tamiro.Theme

// What the learner sent along with a message, towards the right edge.
Column {
    id: sent

    required property var record // an AssistantRow
    property real room

    spacing: 8

    Item {
        id: photos
        readonly property int count: sent.record.photos.length
        readonly property int perLine: Math.max(1, Math.min(count, Math.floor((sent.room + 8) / 104)))

        anchors.right: parent.right
        visible: count > 0
        width: perLine * 104 - 8
        height: Math.ceil(count / perLine) * 104 - 8

        Repeater {
            model: RecordModel { records: sent.record.photos }

            SentPhoto {
                required property int index
                readonly property int line: Math.floor(index / photos.perLine)
                readonly property int toItsRight: Math.min(photos.count, (line + 1) * photos.perLine) - index

                x: photos.width - toItsRight * 104 + 8
                y: line * 104
            }
        }
    }
    Repeater {
        model: RecordModel { records: sent.record.files }

        Row {
            required property var record

            objectName: "assistant-sent-file-" + record.id
            anchors.right: parent?.right
            spacing: 6

            TamiroIcon {
                name: record.isPdf ? "file-type-pdf" : "file-text"
                color: Theme.onPrimary
            }
            TamiroText {
                anchors.verticalCenter: parent.verticalCenter
                width: Math.min(Math.ceil(implicitWidth), sent.room - 24)
                text: record.name
                style: Theme.bodySmall
                color: Theme.onPrimary
            }
        }
    }
}
