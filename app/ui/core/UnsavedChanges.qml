import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing

// Asks before the user leaves what isn't saved, whether they go back or return to the tab's root:
//
//     UnsavedChanges { id: unsaved; exist: form.changed }
//     TamiroHeader { back: () => unsaved.leave(() => Navigator.pop()) }
LeaveGuard {
    id: guard

    property bool exist: false

    mayLeave: () => exist ? ask() : true

    function ask() {
        return Overlays.showTamiroConfirm({
            title: L10n.t("common.unsavedChangesTitle"),
            message: L10n.t("common.unsavedChangesDescription"),
            confirmLabel: L10n.t("common.leave")
        });
    }
    function leave(go) {
        if (!exist)
            return go();
        ask().then(guard, accepted => {
            if (accepted)
                go();
        });
    }
}
