import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing

// Lets nobody leave a form with changes by mistake, neither by its own ways out nor by choosing its tab again:
//
//     UnsavedChanges { id: unsaved; dirty: … }
//     TamiroHeader { back: () => unsaved.leave(() => Navigator.pop()) }
Item {
    id: changes

    property bool dirty: false

    function leave(go) {
        if (!dirty)
            return go();
        Overlays.showDialog(question).then(changes, agreed => {
            if (agreed)
                go();
        });
    }

    LeaveGuard {
        active: changes.dirty
        mayLeave: () => Overlays.showDialog(question)
    }
    Component {
        id: question
        ConfirmDialog {
            title: L10n.t("common.unsavedChangesTitle")
            message: L10n.t("common.unsavedChangesDescription")
            confirmLabel: L10n.t("common.leave")

            // Saved meanwhile: nothing holds the user back any more. In the next turn, after whoever saved has finished.
            Timer {
                interval: 0
                running: !changes.dirty
                onTriggered: Overlays.close(true)
            }
        }
    }
}
