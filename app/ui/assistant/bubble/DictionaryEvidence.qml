import QtQuick
import Tamiro.Assistant
import Tamiro.L10n
import Tamiro.State

// The dictionary entries that a reply rests on.
Column {
    id: block

    required property var record // an AssistantRow
    property real maximumWidth

    width: Math.max(heading.width, chips.implicitWidth)
    spacing: 6

    SourceHeading {
        id: heading
        text: L10n.t("assistant.dictionarySources")
    }
    Flow {
        id: chips
        width: block.maximumWidth
        spacing: 8

        Repeater {
            model: RecordModel { records: block.record.evidence }

            SourceChip {
                required property int index
                required property var record

                objectName: "assistant-dictionary-source-open-" + index
                maximumWidth: block.maximumWidth
                text: record.label
                onClicked: MessageActions.showEntry(record)
            }
        }
    }
}
