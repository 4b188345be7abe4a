import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// Stands in place of the canvas while nothing reads handwriting, and says how to change that. Whoever shows it watches
// HandwritingReady.
Item {
    objectName: "handwriting-model-gate"
    implicitWidth: 320
    implicitHeight: column.implicitHeight

    JapaneseSupport { id: japanese }
    Column {
        id: column
        anchors.centerIn: parent
        width: parent.width
        spacing: 12

        TamiroEmptyState {
            width: parent.width
            icon: "pencil"
            title: L10n.t("handwriting.modelTitle")
            message: L10n.t(japanese.state.recognition)
        }
        TamiroButton {
            objectName: "handwriting-language-settings"
            anchors.horizontalCenter: parent.horizontalCenter
            visible: japanese.state.canBeAdded
            text: L10n.t("languageSettings.open")
            onClicked: japanese.notifier.openSettings()
        }
    }
}
