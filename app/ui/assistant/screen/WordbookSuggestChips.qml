import QtQuick
import Tamiro.AskAi
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.L10n

// Questions to begin with, in a conversation about a wordbook. They go to the text field, where they can be changed.
Flow {
    id: chips

    required property var scope // a ChatScope

    spacing: 8

    Repeater {
        model: [
            L10n.t("assistant.wordbookSuggestFirst"),
            L10n.t("assistant.wordbookSuggestSummary"),
            L10n.t("assistant.wordbookSuggestHard")
        ]
        TamiroButton {
            required property string modelData
            required property int index
            objectName: "assistant-wordbook-suggest-" + index
            kind: TamiroButton.Chip
            text: modelData
            onClicked: AskAi.offer(chips.scope, modelData)
        }
    }
}
