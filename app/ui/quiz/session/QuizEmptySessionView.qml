import Tamiro.L10n
import Tamiro.Quiz

QuizMessage {
    icon: "coffee"
    title: L10n.t("quiz.empty.title")
    message: L10n.t("quiz.empty.subtitle")
}
