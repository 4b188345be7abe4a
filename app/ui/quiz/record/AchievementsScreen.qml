import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz
import Tamiro.Theme

// What the learner has achieved, and what is still ahead.
StudyPage {
    title: L10n.t("achievements.title")
    value: achievements.state
    retry: () => achievements.invalidate()
    skeleton: PageColumn {
        Skeleton {
            width: parent.width
            height: bones.height

            Column {
                id: bones
                width: parent.width
                spacing: 8

                Repeater {
                    model: [148, 14, 64, 64, 64, 14, 64, 64, 64] // the hero, and two categories
                    SkeletonBone {
                        required property real modelData
                        width: modelData < 20 ? 96 : parent.width
                        height: modelData
                        radius: modelData < 20 ? 4 : Theme.cardRadius
                    }
                }
            }
        }
    }

    resources: Achievements { id: achievements }

    PageColumn {
        id: column
        label: L10n.t("achievements.title")
        readonly property var progress: achievements.state.value

        spacing: 24

        Column {
            width: parent.width
            topPadding: 12
            spacing: 12

            Rectangle {
                anchors.horizontalCenter: parent.horizontalCenter
                width: 88
                height: 88
                radius: 44
                color: Qt.alpha(Theme.accent, 0.12)

                TamiroIcon {
                    anchors.centerIn: parent
                    name: "trophy"
                    size: 44
                    color: Theme.accent
                }
            }
            TamiroText {
                objectName: "achievements-hero-count"
                anchors.horizontalCenter: parent.horizontalCenter
                text: column.progress.unlockedCount + " / " + column.progress.total
                style: Theme.tabular(Theme.headlineLarge)
            }
        }
        Repeater {
            model: column.progress.categories
            Column {
                id: category
                required property var modelData
                width: parent.width
                spacing: 8

                SectionOverline {
                    bottomPadding: 4
                    text: L10n.t(category.modelData.title)
                }
                Repeater {
                    model: category.modelData.rows
                    AchievementRow {
                        required property var modelData
                        width: category.width
                        achievement: modelData
                        highestTarget: column.progress.highestTarget
                    }
                }
            }
        }
    }
}
