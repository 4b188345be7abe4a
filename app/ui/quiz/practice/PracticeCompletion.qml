import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz

QuizMessage {
    id: view

    property int practised: 0
    property int mastered: 0
    signal restarted
    signal closed

    icon: "trophy"
    title: L10n.t("quiz.practiceComplete")
    message: L10n.t("quiz.practicedCount", { n: practised })
        + (mastered ? "\n" + L10n.t("quiz.masteredInSession", { n: mastered }) : "")

    Item {
        width: 1
        height: 4
    }
    ActionPair {
        width: parent.width
        secondary: TamiroButton {
            objectName: "practice-again"
            kind: TamiroButton.Outline
            text: L10n.t("quiz.practiceAgain")
            onClicked: view.restarted()
        }
        primary: TamiroButton {
            objectName: "practice-complete-close"
            text: L10n.t("quiz.backToHome")
            onClicked: view.closed()
        }
    }
}
