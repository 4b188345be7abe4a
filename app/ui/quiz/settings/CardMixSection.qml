import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz
import Tamiro.Theme
import Tamiro.Writing

// How a day's cards are shared out among the kinds of questions. Flashcards take what the others leave.
SettingsSection {
    id: section

    required property var chosen // a QuizSettingsChoice
    signal changed(var changes)

    function label(percent, n) { return L10n.t("settings.quiz.cardMixShare", { percent, n }) }

    title: L10n.t("settings.quiz.groupCardMix")
    info: L10n.t("settings.quiz.groupCardMixInfo")
    infoKey: "quiz-settings-info-" + title
    tourAnchorId: "quiz-settings.types"

    component SharePicker: PickerRow {
        required property string key
        required property int otherShare

        objectName: key + "-row"
        options: Array.from({ length: Math.floor((100 - otherShare) / 5) + 1 }, (_, step) => step * 5)
            .map(share => ({ value: share, label: share + "%", key: key + "-" + share }))
    }

    Item {
        objectName: "quiz-settings-card-mix-word"
        readonly property string value: section.label(section.chosen.wordShare, section.chosen.wordCards)

        width: parent.width
        height: 52
        Accessible.role: Accessible.StaticText
        Accessible.name: wordLabel.text + ", " + value

        TamiroText {
            id: wordLabel
            anchors.verticalCenter: parent.verticalCenter
            text: L10n.t("settings.quiz.cardMixWord")
            font.weight: 500
            Accessible.ignored: true
        }
        TamiroText {
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            text: parent.value
            style: Theme.tabular(Theme.bodyMedium)
            color: Theme.mutedText
            Accessible.ignored: true
        }
        Rectangle {
            y: parent.height - 1
            width: parent.width
            height: 1
            color: Theme.outline
        }
    }
    SharePicker {
        key: "quiz-settings-card-mix-example"
        title: L10n.t("settings.quiz.cardMixExample")
        otherShare: section.chosen.writingShare
        currentValue: section.chosen.exampleShare
        valueLabel: section.label(section.chosen.exampleShare, section.chosen.exampleCards)
        isLast: !writing.visible
        onChanged: share => section.changed({ exampleShare: share })
    }
    HandwritingSupported { id: supported }
    SharePicker {
        id: writing
        visible: supported.state
        key: "quiz-settings-card-mix-writing"
        title: L10n.t("settings.quiz.cardMixWriting")
        otherShare: section.chosen.exampleShare
        currentValue: section.chosen.writingShare
        valueLabel: section.label(section.chosen.writingShare, section.chosen.writingCards)
        isLast: true
        TourAnchor.name: "quiz-settings.writing"
        onChanged: share => section.changed({ writingShare: share })
    }
}
