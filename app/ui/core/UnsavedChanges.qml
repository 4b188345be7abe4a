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

    function ask() {
        return Overlays.showTamiroConfirm({
            title: L10n.t("common.unsavedChangesTitle"),
            message: L10n.t("common.unsavedChangesDescription"),
            confirmLabel: L10n.t("common.leave")
        });
    }
    function leave(go) {
        if (!dirty)
            return go();
        ask().then(changes, agreed => {
            if (agreed)
                go();
        });
    }

    LeaveGuard { mayLeave: () => changes.dirty ? changes.ask() : true }
}
