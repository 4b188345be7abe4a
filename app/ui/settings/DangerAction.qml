import QtQuick
import Tamiro.Core
import Tamiro.Theme

// Says what cannot be undone, above the button that does it.
Column {
    id: action

    property alias description: description.text
    property alias title: button.text
    property alias iconName: button.icon.name
    property alias buttonKey: button.objectName
    property alias busy: button.loading

    signal triggered

    width: parent.width
    spacing: 8

    TamiroParagraph {
        id: description
        width: parent.width
        style: Theme.bodySmall
        color: Theme.mutedText
    }
    TamiroButton {
        id: button
        width: parent.width
        fill: Qt.alpha(Theme.error, 0.12)
        ink: Theme.errorText
        font: Theme.weighted(Theme.button, 600)
        onClicked: action.triggered()
    }
}
