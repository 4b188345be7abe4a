import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz
import Tamiro.Routing

// Where to go from a finished day.
CtaBar {
    id: bar

    property string studyDate // "2026-03-10", or empty
    readonly property string history: "/settings/quiz-history/" + studyDate

    visible: studyDate && Navigator.router.knows(history)
    primary: TamiroButton {
        objectName: "quiz-result-history"
        kind: TamiroButton.Outline
        text: L10n.t("quiz.goToHistory")
        onClicked: Navigator.push(bar.history)
    }
}
