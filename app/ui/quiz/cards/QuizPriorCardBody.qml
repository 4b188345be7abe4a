import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz
import Tamiro.Theme

// A card that was studied earlier today, to look at again.
Item {
    id: body

    required property var card // a QuizHistoryCardResponse
    readonly property var word: card.word
    readonly property real faceHeight: replay.item?.faceHeight ?? 0
    readonly property string spoken: {
        const { term, reading, meaning } = body.word; // "word" alone is the component below
        return [term, Kit.saidAnswer(term, reading, meaning)].join(", ");
    }

    function takeKey(event) { return replay.item.takeKey(event) }

    Loader {
        id: replay
        width: parent.width
        height: note.y - 12
        sourceComponent: body.card.snapshot?.example ? sentence : body.card.snapshot?.writing ? writing : word
    }
    Row {
        id: note
        anchors.horizontalCenter: parent.horizontalCenter
        y: parent.height - height
        spacing: 6

        TamiroIcon {
            anchors.verticalCenter: parent.verticalCenter
            name: "info-circle"
            size: 15
        }
        TamiroText {
            text: L10n.t("quizHistory.replayNote")
            style: Theme.bodySmall
            color: Theme.mutedText
        }
    }
    Component {
        id: sentence
        ExampleSnapshotReplay {
            snapshot: body.card.snapshot.example
            reading: body.word.reading
            fullLayout: true
        }
    }
    Component {
        id: writing
        CardFace {
            tapKey: "quiz-prior-word-" + body.word.id
            spoken: body.word.term

            WritingSnapshotReplay {
                width: parent.width
                snapshot: body.card.snapshot.writing
            }
            Item {
                width: 1
                height: 28
            }
            TamiroText {
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                text: body.word.reading
                style: Theme.titleMedium
                color: Theme.mutedText
            }
            CardTerm {
                width: parent.width
                text: body.word.term
            }
            TamiroParagraph {
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                text: body.word.meaning
                joinsLines: true
                style: Theme.titleLarge
                color: Theme.accent
            }
        }
    }
    Component {
        id: word
        StudyCard {
            tapKey: "quiz-prior-word-" + body.word.id
            wordId: body.word.id
            term: body.word.term
            reading: body.word.reading
            meaning: body.word.meaning
            notes: body.word.notes ?? ""
            leech: body.word.leech
            revealed: true
        }
    }
}
