import QtQuick
import Tamiro.Core
import Tamiro.L10n

// In place of the user's wordbooks when there are none.
Item {
    id: none

    property var create // a function that makes the first one, where that makes sense
    property alias bottomPadding: column.bottomPadding

    implicitWidth: 320
    implicitHeight: column.height

    Column {
        id: column
        anchors.centerIn: parent
        width: parent.width
        spacing: 16

        TamiroEmptyState {
            width: parent.width
            icon: "library"
            title: L10n.t("wordbooks.emptyOwned")
            message: none.create ? L10n.t("wordbooks.emptyOwnedHint") : ""
        }
        TamiroButton {
            objectName: "new-wordbook"
            anchors.horizontalCenter: parent.horizontalCenter
            visible: !!none.create
            kind: TamiroButton.Outline
            icon.name: "plus"
            text: L10n.t("wordbooks.create")
            onClicked: none.create()
        }
    }
}
