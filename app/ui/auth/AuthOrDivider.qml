import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

Item {
    id: divider

    component Line: Rectangle {
        width: (divider.width - text.width) / 2 - 8
        height: 1
        anchors.verticalCenter: parent.verticalCenter
        color: Theme.mutedText
    }

    width: parent.width
    height: text.height

    Line {}
    TamiroText {
        id: text
        anchors.horizontalCenter: parent.horizontalCenter
        text: L10n.t("auth.orContinueWith")
        style: Theme.bodySmall
        color: Theme.mutedText
    }
    Line { anchors.right: parent.right }
}
