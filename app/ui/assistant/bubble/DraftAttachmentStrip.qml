import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.State

// What goes along with the message that is being written. Without any it takes no room.
Flow {
    id: strip

    required property MessageDraft draft

    spacing: 8
    visible: draft.count > 0

    Repeater {
        model: RecordModel { records: strip.draft.attachments }

        TamiroText {
            required property var record
            text: record.name
        }
    }
}
