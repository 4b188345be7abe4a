import QtQuick
import Tamiro.Core
import Tamiro.Theme

// Asks for a yes or no: `Overlays.showTamiroConfirm`.
TamiroDialog {
    id: dialog

    required property string message
    required property string confirmLabel
    property string confirmKey: "tamiro-confirm-accept"
    property bool isOffer: false // nothing to be warned of

    icon: "alert-triangle"
    iconColor: isOffer ? Theme.primary : Theme.error
    cancelKey: "tamiro-confirm-cancel"
    acceptLabel: confirmLabel
    acceptKey: confirmKey
    Accessible.description: message
    onAccepted: Overlays.close(true)

    TamiroParagraph {
        width: parent.width
        text: dialog.message
        color: Theme.mutedText
        horizontalAlignment: Text.AlignHCenter
    }
}
