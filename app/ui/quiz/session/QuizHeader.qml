import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz
import Tamiro.Routing
import Tamiro.Words

// The header of today's session.
SessionHeader {
    id: header

    property var askAi // a function; none while there is nothing to ask about
    property var report // what can be reported about the card: {details, dictionaryEntryId, initialNote}
    property alias timer: timerPlace.sourceComponent

    title: L10n.t("quiz.title")

    QuizStreak { id: streak }

    TamiroButton {
        objectName: "quiz-ask-ai"
        anchors.verticalCenter: parent.verticalCenter
        visible: !!header.askAi && Navigator.router.knows("/assistant")
        kind: TamiroButton.Ghost
        icon.name: "sparkles"
        icon.width: 20
        text: L10n.t("quiz.report.askAi")
        onClicked: header.askAi()
    }
    TamiroButton {
        objectName: "quiz-report-data"
        anchors.verticalCenter: parent.verticalCenter
        visible: !!header.report
        kind: TamiroButton.Ghost
        icon.name: "flag"
        text: L10n.t("dataError.action")
        onClicked: {
            const { details, dictionaryEntryId, initialNote } = header.report;
            DictionaryErrors.report(details, { dictionaryEntryId, initialNote });
        }
    }
    Loader {
        id: timerPlace
        anchors.verticalCenter: parent.verticalCenter
        visible: !!sourceComponent
    }
    StreakChip {
        anchors.verticalCenter: parent.verticalCenter
        days: streak.state?.value ?? 0
        visible: days > 0 && (!timerPlace.sourceComponent || header.width >= 400)
    }
}
