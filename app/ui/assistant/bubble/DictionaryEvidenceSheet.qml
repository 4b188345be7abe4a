import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.L10n
import Tamiro.State
import Tamiro.Theme
import Tamiro.Words

// An entry that a reply rests on, with its examples.
SheetContent {
    id: sheet

    required property var evidence

    objectName: "assistant-dictionary-entry-" + evidence.dictionaryEntryId
    title: evidence.label
    description: evidence.fromSavedWord ? L10n.t("assistant.savedWordReading") : ""

    TamiroParagraph {
        width: parent.width
        visible: text
        text: sheet.evidence.meaning ?? ""
        style: Theme.bodyLarge
    }
    SourceHeading {
        topPadding: 12
        text: L10n.t("wordDetail.examples")
    }
    EntryExamples {
        id: examples
        key: sheet.evidence.examples.length > 0 ? undefined : sheet.evidence.dictionaryEntryId
    }
    Loader {
        width: parent.width
        sourceComponent: sheet.evidence.examples.length > 0 ? known : loaded
    }

    component Examples: Column {
        id: list
        property var records
        spacing: 8

        Repeater {
            model: RecordModel { records: list.records }

            WordExampleCard {
                required property int index
                required property var record

                objectName: "assistant-dictionary-example-toggle-" + index
                width: parent?.width ?? 0
                sentence: record.sentenceJa
                reading: record.sentenceReading ?? ""
                meaning: record.sentenceMeaning ?? ""
                readsAloud: true
                revealed: true
            }
        }
    }
    Component {
        id: known
        Examples { records: sheet.evidence.examples }
    }
    Component {
        id: loaded
        AsyncView {
            id: view
            height: Math.max(shown === "content" ? 0 : 120, implicitHeight)
            value: examples.state
            retry: () => examples.invalidate()
            loadingLabel: L10n.t("assistant.dictionaryExamplesLoading")
            isEmpty: found => found.length === 0
            empty: TamiroText {
                text: L10n.t("wordDetail.noExamplesYet")
                color: Theme.mutedText
            }

            Examples { records: view.present }
        }
    }
}
