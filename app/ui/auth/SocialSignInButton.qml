import QtQuick
import Tamiro.Core

// Signs in, or links an account, with an identity from elsewhere: only released builds can.
TamiroButton {
    property bool available: false
    property string unavailableText
    signal started

    width: parent?.width ?? implicitWidth
    kind: TamiroButton.Outline
    onClicked: available ? started() : Overlays.showTamiroNotice(unavailableText)
}
