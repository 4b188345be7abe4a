import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz
import Tamiro.Theme

// How many days in a row the learner has studied.
HeaderChip {
    required property int days

    objectName: "quiz-streak-chip"
    icon: "flame"
    text: days
    ink: Theme.warningText
    iconColor: Theme.warning
    color: Qt.alpha(Theme.warning, 0.14)
    Accessible.role: Accessible.StaticText
    Accessible.name: L10n.t("quiz.report.streak") + " " + L10n.t("quiz.report.streakDays", { n: days })
}
