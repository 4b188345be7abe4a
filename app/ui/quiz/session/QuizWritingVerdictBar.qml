import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz

// Under a word written by hand, which may have been misread: the learner has the last word.
SessionBottomBar {
    id: bar

    required property bool correct
    signal overruled
    signal goOn

    ActionPair {
        width: parent.width
        secondary: TamiroButton {
            objectName: bar.correct ? "quiz-writing-mark-wrong" : "quiz-writing-mark-correct"
            kind: TamiroButton.Outline
            text: L10n.t(bar.correct ? "quiz.writingMarkWrong" : "quiz.writingMarkCorrect")
            onClicked: bar.overruled()
            onDoubleClicked: {} // the second click would take it back
        }
        primary: TamiroButton {
            objectName: "quiz-writing-next"
            implicitHeight: 46
            text: L10n.t("common.next")
            onClicked: bar.goOn()
        }
    }
}
