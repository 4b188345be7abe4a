import Tamiro.Core
import Tamiro.L10n
import Tamiro.Scan

// For words that were found, but not added yet or in vain.
UnsavedChanges {
    required property var scan // a ScanState
    readonly property int failedCount: scan?.phase === ScanPhase.Done ? scan.failedCount : 0
    readonly property var wordsQuestion: ({
        title: L10n.t(failedCount > 0 ? "scan.discardFailedTitle" : "scan.discardTitle"),
        message: failedCount > 0 ? L10n.t("scan.discardFailedBody", { n: failedCount }) : L10n.t("scan.discardBody"),
        confirmLabel: L10n.t("scan.discard")
    })

    leavesOnceSaved: false // the summary follows
}
