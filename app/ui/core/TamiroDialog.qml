import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// The one form of all dialogs: an icon, a question, what is to be said about it, and two buttons. Cancelling dismisses.
FocusScope {
    id: dialog

    property string icon
    property color iconColor: Theme.error
    required property string title
    property string cancelLabel: L10n.t("common.cancel")
    property string cancelKey
    property string acceptLabel: L10n.t("common.confirm")
    property string acceptKey
    property bool acceptEnabled: true
    property bool destructive: false
    property Item initialFocus: acceptButton
    default property alias body: content.data

    signal accepted

    function accept() {
        if (acceptEnabled)
            accepted()
    }

    implicitWidth: 272
    implicitHeight: column.implicitHeight
    Accessible.role: Accessible.Dialog
    Accessible.name: title
    Component.onCompleted: initialFocus.focus = true
    Keys.onReturnPressed: accept()
    Keys.onEnterPressed: accept()

    Column {
        id: column
        width: parent.width
        spacing: 16

        TamiroIcon {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: name
            name: dialog.icon
            size: 40
            color: dialog.iconColor
        }
        TamiroParagraph {
            width: parent.width
            text: dialog.title
            style: Theme.titleMedium
            leading: 1.35
            horizontalAlignment: Text.AlignHCenter
        }
        Item {
            id: content
            width: parent.width
            implicitHeight: childrenRect.height
        }
        Row {
            id: buttons
            spacing: 8
            topPadding: 8
            readonly property real buttonHeight: Math.max(48, cancelButton.implicitHeight, acceptButton.implicitHeight)

            TamiroButton {
                id: cancelButton
                objectName: dialog.cancelKey
                width: (column.width - buttons.spacing) / 2
                height: buttons.buttonHeight
                horizontalPadding: 8
                kind: TamiroButton.Outline
                text: dialog.cancelLabel
                onClicked: Overlays.close()
            }
            TamiroButton {
                id: acceptButton
                objectName: dialog.acceptKey
                width: (column.width - buttons.spacing) / 2
                height: buttons.buttonHeight
                horizontalPadding: 8
                enabled: dialog.acceptEnabled
                kind: dialog.destructive ? TamiroButton.Destructive : TamiroButton.Primary
                text: dialog.acceptLabel
                onClicked: dialog.accept()
            }
        }
    }
}
