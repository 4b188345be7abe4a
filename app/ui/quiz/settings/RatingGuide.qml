import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// How answers are rated, and what a rating is worth.
TamiroCard {
    implicitHeight: column.height + 32
    border.color: Theme.outline

    component Line: TamiroParagraph {
        width: parent.width
        style: Theme.bodySmall
        color: Theme.mutedText
    }
    component Heading: TamiroText {
        width: parent.width
        topPadding: 8
        style: Theme.weighted(Theme.bodySmall, 600)
        Accessible.role: Accessible.Heading
    }

    Column {
        id: column
        x: 16
        y: 16
        width: parent.width - 32
        spacing: 6

        Row {
            spacing: 8
            TamiroIcon {
                anchors.verticalCenter: parent.verticalCenter
                name: "info-circle"
            }
            TamiroText {
                text: L10n.t("settings.quiz.ratingGuide")
                style: Theme.titleSmall
                Accessible.role: Accessible.Heading
            }
        }
        Line { text: L10n.t("settings.quiz.ratingGuideDesc") }
        Heading { text: L10n.t("settings.quiz.scoreByType") }
        Line { text: L10n.t("settings.quiz.scoreTypeWord") }
        Line { text: L10n.t("settings.quiz.scoreTypeExample") }
        Line { text: L10n.t("settings.quiz.scoreTypeWriting") }
        Heading { text: L10n.t("settings.quiz.scoreByRating") }
        Line { text: L10n.t("settings.quiz.ratingAgainDesc") }
        Line { text: L10n.t("settings.quiz.ratingHardDesc") }
        Line { text: L10n.t("settings.quiz.ratingGoodDesc") }
        Line { text: L10n.t("settings.quiz.ratingEasyDesc") }
        Line { text: L10n.t("settings.quiz.scoreMasteredDesc") }
        Item {
            width: 1
            height: 2
        }
        Line {
            text: L10n.t("settings.quiz.autoMasterNote")
            color: Theme.onSurface
        }
        Line {
            text: L10n.t("settings.quiz.scoreTimeoutNote")
            color: Theme.onSurface
        }
    }
}
