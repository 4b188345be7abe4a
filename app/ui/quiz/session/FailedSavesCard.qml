import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Quiz
import Tamiro.Theme

// Ratings that did not reach the backend.
Rectangle {
    id: card

    required property int count
    property bool areKept: true // on the disk
    property bool reloadRequired: false // trying again is of no use
    signal retried

    objectName: "quiz-report-failed-saves"
    width: parent?.width ?? implicitWidth
    implicitWidth: 320
    implicitHeight: column.height + 32
    radius: Theme.cardRadius
    color: Qt.tint(Theme.cardBackground, Qt.alpha(Theme.warning, 0.06))
    border.color: Theme.warning

    Column {
        id: column
        x: 16
        y: 16
        width: parent.width - 32
        spacing: 8

        Row {
            spacing: 8
            TamiroIcon {
                name: "alert-triangle"
                color: Theme.warning
            }
            TamiroText {
                text: L10n.t("quiz.savesFailed", { n: card.count })
                style: Theme.titleSmall
            }
        }
        TamiroParagraph {
            width: parent.width
            text: L10n.t(card.reloadRequired ? "quiz.reviewSaveConflict" :
                         card.areKept ? "quiz.savesFailedDesc" : "quiz.savesNotKept")
            style: Theme.bodySmall
            color: Theme.mutedText
        }
        TamiroButton {
            objectName: "quiz-report-retry-saves"
            anchors.right: parent.right
            kind: TamiroButton.Outline
            text: L10n.t(card.reloadRequired ? "quiz.reloadReview" : "quiz.retrySaves")
            onClicked: card.retried()
        }
    }
}
