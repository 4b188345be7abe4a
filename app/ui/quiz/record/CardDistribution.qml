import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz
import Tamiro.Theme

// How many of the learner's cards are being learnt, how many reviewed, and how many wait for their start.
Column {
    id: distribution

    property int learning: 0
    property int review: 0
    property int pending: 0
    readonly property int total: learning + review

    spacing: 12

    Item {
        width: parent.width
        height: 188
        visible: distribution.total > 0

        Item {
            id: ring
            anchors.horizontalCenter: parent.horizontalCenter
            width: 180
            height: 180
            Accessible.ignored: true

            component Slice: ProgressArc {
                anchors.fill: parent
                visible: sweep > 0
                strokeWidth: 26
                flat: true
            }
            Slice {
                id: learningSlice
                sweep: distribution.learning / Math.max(1, distribution.total)
                color: Theme.cardStateColors[1]
            }
            Slice {
                start: learningSlice.sweep
                sweep: distribution.review / Math.max(1, distribution.total)
                color: Theme.cardStateColors[2]
            }
        }
        Column {
            anchors.centerIn: ring

            TamiroText {
                objectName: "quiz-stats-card-total"
                anchors.horizontalCenter: parent.horizontalCenter
                text: distribution.total
                style: Theme.tabular(Theme.headlineLarge)
            }
            TamiroText {
                anchors.horizontalCenter: parent.horizontalCenter
                text: L10n.t("stats.cards")
                style: Theme.labelLarge
                color: Theme.mutedText
            }
        }
    }

    component Kind: ShareRow {
        width: distribution.width
        visible: distribution.total > 0
        share: count / Math.max(1, distribution.total)
        percent: Math.round(100 * share) + "%"
    }
    Kind {
        objectName: "quiz-stats-learning"
        color: Theme.cardStateColors[1]
        label: L10n.t("stats.stateLearning")
        count: distribution.learning
    }
    Kind {
        objectName: "quiz-stats-review"
        color: Theme.cardStateColors[2]
        label: L10n.t("stats.stateReview")
        count: distribution.review
    }
    ChartLegend {
        objectName: "quiz-stats-pending"
        visible: distribution.pending > 0
        color: Theme.cardStateColors[0]
        label: L10n.t("stats.pendingNew", { n: distribution.pending })
    }
}
