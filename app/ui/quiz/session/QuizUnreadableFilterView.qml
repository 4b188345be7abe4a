import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz
import Tamiro.Routing

// None of the wordbooks that the learner chose to study can be read any more.
QuizMessage {
    id: view

    required property int count
    signal settingsWanted

    icon: "book-off"
    title: L10n.t("quiz.empty.unavailableTitle")
    message: L10n.t("quiz.empty.unavailableBody", { n: count })

    TamiroButton {
        objectName: "quiz-empty-open-settings"
        anchors.horizontalCenter: parent.horizontalCenter
        visible: Navigator.router.knows("/settings/quiz")
        icon.name: "settings"
        text: L10n.t("quiz.empty.openSettings")
        onClicked: view.settingsWanted()
    }
}
