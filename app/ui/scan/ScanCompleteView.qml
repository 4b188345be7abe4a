import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Scan
import Tamiro.Theme

// What has become of the words that were to be added.
Item {
    id: view

    required property var scan // a ScanState

    Column {
        anchors.centerIn: parent
        width: parent.width - 48
        spacing: 4

        TamiroIcon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: view.scan.failedCount > 0 ? "alert-circle" : "circle-check"
            size: 40
            color: view.scan.failedCount > 0 ? Theme.warning : Theme.success
        }
        Item { width: 1; height: 4 }
        Repeater {
            model: [
                L10n.t("scan.wordsAdded", { n: view.scan.addedCount }),
                view.scan.skippedCount > 0 ? L10n.t("scan.duplicatesSkipped", { n: view.scan.skippedCount }) : "",
                view.scan.reviewSkippedCount > 0 ? L10n.t("scan.reviewSkipped", { n: view.scan.reviewSkippedCount }) : "",
                view.scan.failedCount > 0 ? L10n.t("scan.addFailed", { n: view.scan.failedCount }) : ""
            ].filter(line => line)
            TamiroText {
                required property string modelData
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.Wrap
                text: modelData
                style: Theme.bodyLarge
            }
        }
    }
}
