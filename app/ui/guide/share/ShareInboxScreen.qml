import QtQuick
import Tamiro.Core
import Tamiro.Guide
import Tamiro.L10n

// Stands while something that another program has shared is on its way.
FocusScope {
    SharedItem { id: inbox }

    TamiroLoading {
        anchors.centerIn: parent
        label: L10n.t("share.receiving")
    }
    Component.onCompleted: inbox.notifier.open()
}
