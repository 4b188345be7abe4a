import QtQuick
import Tamiro.Basics
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz
import Tamiro.Theme

// Asks to type kana in romaji. What is right needs no button.
DrillPage {
    id: screen

    title: L10n.t("basics.quizRomajiInput")
    keyPrefix: "romaji-quiz"
    drill: run.state
    notifier: run.notifier
    spoken: asked?.kana ?? ""
    rightAnswer: asked?.romaji ?? ""
    field: input
    canAnswer: input.length > 0
    answer: () => notifier.submit(input.text)
    onStepChanged: input.text = drill.selected

    RomajiDrill { id: run }
    ExampleCardLayout {
        width: parent.width
        height: Math.min(parent.height, 400) // what is typed stays near what is asked
        restingPlace: height
        question: Item {
            width: parent.width
            height: prompt.height

            TamiroText {
                id: prompt
                objectName: "romaji-quiz-prompt"
                anchors.horizontalCenter: parent.horizontalCenter
                text: screen.asked?.kana ?? ""
                style: Theme.displayLarge
                font.letterSpacing: 0
            }
            ReadAloudButton {
                objectName: "romaji-quiz-read-aloud"
                anchors { left: prompt.right; leftMargin: 8; verticalCenter: prompt.verticalCenter }
                visible: screen.drill.revealed
                spoken: prompt.text
            }
        }

        TamiroInput {
            id: input
            objectName: "romaji-quiz-field"
            width: parent.width
            implicitHeight: 48
            kind: TamiroInput.Filled
            inputMethodHints: Qt.ImhNoPredictiveText | Qt.ImhNoAutoUppercase
            hint: L10n.t("basics.quizRomajiHint")
            enabled: !screen.drill.revealed
            borderColor: !screen.drill.revealed ? Theme.outline : screen.isWrong ? Theme.error : Theme.primary
            onTextEdited: {
                const kana = Kit.flushPendingKana(Kit.romajiToKana(text, false), false);
                if (!romaji.replacing && kana === screen.asked.kana)
                    screen.notifier.submit(kana);
            }
            RomajiInput {
                id: romaji
                target: input
            }
        }
        TamiroText {
            objectName: screen.isWrong ? "romaji-quiz-wrong" : ""
            width: parent.width
            text: screen.isWrong ? L10n.t("basics.quizWrong", { answer: screen.rightAnswer }) : " " // keeps its place
            color: Theme.error
        }
    }
}
