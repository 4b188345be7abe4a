import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// The four figures on top of the statistics.
TamiroCard {
    id: board

    required property var figures // QuizStatsData

    width: parent?.width ?? implicitWidth
    implicitWidth: 400
    implicitHeight: 2 * cellHeight
    border.color: Theme.outline

    readonly property real cellHeight: 92

    component Cell: Item {
        property alias icon: sign.name
        property alias value: valueText.text
        property alias label: labelText.text

        width: board.width / 2
        height: board.cellHeight
        Accessible.role: Accessible.StaticText
        Accessible.name: label + " " + value

        Rectangle {
            id: disc
            x: 20
            anchors.verticalCenter: parent.verticalCenter
            width: 44
            height: 44
            radius: 22
            color: Qt.alpha(Theme.accent, 0.12)

            TamiroIcon {
                id: sign
                anchors.centerIn: parent
                size: 22
                color: Theme.accent
            }
        }
        Column {
            anchors { left: disc.right; leftMargin: 16; right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
            spacing: 2

            TamiroText {
                id: valueText
                width: parent.width
                style: Theme.tabular(Theme.weighted(Theme.headlineSmall, 700))
                Accessible.ignored: true
            }
            TamiroText {
                id: labelText
                width: parent.width
                style: Theme.labelLarge
                color: Theme.mutedText
                Accessible.ignored: true
            }
        }
    }

    Grid {
        columns: 2

        Cell {
            objectName: "quiz-stats-total-reviewed"
            icon: "cards"
            value: board.figures.totalReviewed
            label: L10n.t("stats.totalReviewed")
        }
        Cell {
            objectName: "quiz-stats-streak"
            icon: "flame"
            value: L10n.t("quiz.report.streakDays", { n: board.figures.streak })
            label: L10n.t("stats.currentStreak")
        }
        Cell {
            objectName: "quiz-stats-mastered"
            icon: "circle-check"
            value: board.figures.totalMastered
            label: L10n.t("stats.totalMastered")
        }
        Cell {
            objectName: "quiz-stats-accuracy"
            icon: "target"
            value: board.figures.averageScore + "%"
            label: L10n.t("stats.avgAccuracy")
        }
    }
    Rectangle {
        x: 20
        y: board.cellHeight
        width: parent.width - 40
        height: 1
        color: Theme.outline
    }
    Rectangle {
        x: parent.width / 2
        y: 16
        width: 1
        height: parent.height - 32
        color: Theme.outline
    }
}
