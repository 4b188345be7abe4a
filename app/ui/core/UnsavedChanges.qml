import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing

// Lets nobody leave a form with changes by mistake, neither by its own ways out nor by choosing its tab again:
//
//     UnsavedChanges { id: unsaved; dirty: … }
//     TamiroHeader { back: () => unsaved.leave(() => Navigator.pop()) }
//
// It may ask other questions: one on the page's own ways out, and one where more than this page would be closed.
Item {
    id: changes

    property bool dirty: false
    readonly property var usualQuestion: ({
        title: L10n.t("common.unsavedChangesTitle"),
        message: L10n.t("common.unsavedChangesDescription"),
        confirmLabel: L10n.t("common.leave")
    })
    property var question: usualQuestion
    property bool guarded: dirty // against being closed from elsewhere
    property var closingQuestion: question
    property bool leavesOnceSaved: true // while a question is open; otherwise the page has something more to show

    property QtObject asked // the question on screen

    function ask(closing) {
        asked?.withdraw(); // the latest way out is the one that counts
        return Overlays.showDialog(dialog, { closing: closing });
    }
    function leave(go) {
        if (!dirty)
            return go();
        ask(false).then(changes, agreed => {
            if (agreed)
                go();
        });
    }

    LeaveGuard {
        active: changes.guarded
        leavesOnceClosed: changes.leavesOnceSaved
        mayLeave: () => changes.ask(true)
    }
    Component {
        id: dialog
        ConfirmDialog {
            id: asking
            property bool closing
            readonly property var texts: closing ? changes.closingQuestion : changes.question

            function withdraw() { Overlays.close(false) }

            Component.onCompleted: changes.asked = asking
            title: texts.title
            message: texts.message
            confirmLabel: texts.confirmLabel
            risksLoss: true

            // Saved meanwhile: nothing holds the user back any more. In the next turn, after whoever saved has finished.
            Timer {
                interval: 0
                running: !(asking.closing ? changes.guarded : changes.dirty)
                onTriggered: Overlays.close(changes.leavesOnceSaved)
            }
        }
    }
}
