import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz
import Tamiro.Routing

StudyPage {
    id: screen

    property bool openAdvanced: false // for the guided tour

    title: L10n.t("settings.quiz.title")
    maxWidth: 840
    back: () => unsaved.leave(() => Navigator.pop())
    value: settings.state
    retry: () => settings.invalidate()

    QuizSettingsForm {
        id: form
        notifier: settings.notifier
        unavailableWordbookIds: settings.state.value?.unavailableWordbookIds ?? []
        isReminded: settings.state.value?.notificationEnabled ?? false
        openAdvanced: screen.openAdvanced

        Binding { target: unsaved; property: "dirty"; value: form.changed }
    }

    resources: QuizSettings { id: settings }
    children: UnsavedChanges { id: unsaved }
}
