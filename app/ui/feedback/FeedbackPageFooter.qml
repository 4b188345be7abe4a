import QtQuick
import Tamiro.Core
import Tamiro.Feedback
import Tamiro.L10n
import Tamiro.Theme

// Fetches the next page of a list.
Item {
    id: footer

    property int load: ReportPageLoad.Idle

    signal triggered

    implicitHeight: visible ? column.height + 32 : 24

    Column {
        id: column
        anchors.right: parent.right
        y: 12
        spacing: 8

        TamiroText {
            anchors.right: parent.right
            visible: footer.load === ReportPageLoad.Failed
            text: L10n.t("feedbackHistory.moreFailed")
            style: Theme.bodySmall
            color: Theme.mutedText
        }
        TamiroButton {
            objectName: "feedback-history-list-load-more"
            anchors.right: parent.right
            kind: TamiroButton.Outline
            enabled: footer.load !== ReportPageLoad.Loading
            text: footer.load === ReportPageLoad.Loading ? L10n.t("feedbackHistory.loadingMore")
                : footer.load === ReportPageLoad.Failed ? L10n.t("common.tryAgain") : L10n.t("feedbackHistory.loadMore")
            onClicked: footer.triggered()
        }
    }
}
