import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz
import Tamiro.Routing

// Where to go from a finished day.
CtaBar {
    id: bar

    property string studyDate // "2026-03-10", or empty

    visible: studyDate && Navigator.router.knows("/settings/quiz-history/:date")
    primary: TamiroButton {
        objectName: "quiz-result-history"
        kind: TamiroButton.Outline
        text: L10n.t("quiz.goToHistory")
        onClicked: Navigator.push("/settings/quiz-history/" + bar.studyDate)
    }
}
