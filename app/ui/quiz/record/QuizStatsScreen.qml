import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz
import Tamiro.Theme

// The learner's statistics.
StudyPage {
    title: L10n.t("stats.title")
    value: stats.state
    retry: () => stats.invalidate()
    skeleton: PageColumn {
        spacing: 16

        Repeater {
            model: [96, 280, 280, 280]
            Skeleton {
                required property real modelData
                width: parent.width
                height: modelData
                SkeletonBone {
                    anchors.fill: parent
                    radius: Theme.cardRadius
                }
            }
        }
    }

    resources: QuizStats { id: stats }

    PageColumn {
        id: column
        label: L10n.t("stats.title")
        readonly property var figures: stats.state.value

        spacing: 16

        StatsScoreboard { figures: column.figures }
        StatsSection {
            title: L10n.t("stats.dailyActivity")
            subtitle: L10n.t("stats.last30Days")
            isEmpty: column.figures.days.length === 0

            ActivityChart {
                width: parent.width
                days: column.figures.days
            }
        }
        StatsSection {
            title: L10n.t("stats.accuracyTrend")
            subtitle: L10n.t("stats.last30Days")
            isEmpty: column.figures.days.length === 0

            ScoreChart {
                width: parent.width
                days: column.figures.days
            }
        }
        StatsSection {
            title: L10n.t("stats.cardDistribution")
            isEmpty: column.figures.learning + column.figures.review + column.figures.pending === 0

            CardDistribution {
                width: parent.width
                learning: column.figures.learning
                review: column.figures.review
                pending: column.figures.pending
            }
        }
        StatsSection {
            title: L10n.t("stats.ratingDistribution")
            subtitle: L10n.t("stats.last30Days")
            isEmpty: column.figures.days.length === 0
            emptyHeight: 140

            Column {
                readonly property var labels: ["quiz.again", "quiz.hard", "quiz.good", "quiz.easy"]
                readonly property int most: Math.max(1, ...column.figures.ratings)
                width: parent.width
                spacing: 12

                Repeater {
                    model: column.figures.ratings
                    ShareRow {
                        required property int modelData
                        required property int index
                        objectName: "quiz-stats-rating-" + (index + 1)
                        width: parent.width
                        color: Theme.ratingColors[index]
                        label: L10n.t(parent.labels[index])
                        count: modelData
                        share: modelData / parent.most
                    }
                }
            }
        }
    }
}
