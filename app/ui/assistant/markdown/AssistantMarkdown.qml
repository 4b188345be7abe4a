import QtQuick
import Tamiro.Assistant
import Tamiro.State
import Tamiro.Theme

// The text of a reply, as high as its content. Pictures that it names are never loaded, and of its links only searches
// can be opened.
ReplyContent {
    id: markdown

    property bool complete: true // while it isn't, nothing can be opened and no readings are shown
    property font style: Theme.bodyMedium
    property color color: Theme.onSurface

    implicitHeight: column.height
    furigana: preference.state
    readings: lookup.state?.value

    Furigana { id: preference }
    ReplyReadings {
        id: lookup
        key: markdown.complete && markdown.furigana ? markdown.text : undefined
    }
    Column {
        id: column
        width: markdown.width

        Repeater {
            model: RecordModel { records: markdown.blocks }
            ReplyBlockItem { reply: markdown }
        }
    }
}
