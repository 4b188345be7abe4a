import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// A short message with its icon: over the screen as a notice, or inside a page as a banner that can be dismissed.
Rectangle {
    id: card

    required property string message
    required property int variant // of TamiroNoticeVariant
    property bool dismissible: false
    property string dismissKey
    readonly property bool isWarning: variant === TamiroNoticeVariant.Warning


    signal dismissed

    implicitWidth: 320
    implicitHeight: Math.max(44, text.implicitHeight + 24)
    radius: Theme.controlRadius
    color: isWarning ? Qt.tint(Theme.cardBackground, Qt.alpha(Theme.warning, 0.12)) : Theme.raisedFill
    border.color: isWarning ? Qt.alpha(Theme.warning, 0.4) : Theme.outline

    News { message: card.message }
    TamiroShadow {
        anchors.fill: parent
        z: -1
        radius: card.radius
    }
    TamiroIcon {
        id: icon
        x: 12
        y: text.y + (Math.min(text.height, text.lineHeight) - height) / 2
        name: card.isWarning ? "alert-triangle" : "info-circle"
        color: card.isWarning ? Theme.warning : Theme.mutedText
    }
    TamiroParagraph {
        id: text
        anchors { left: icon.right; leftMargin: 10; right: card.dismissible ? close.left : parent.right; rightMargin: 12 }
        anchors.verticalCenter: parent.verticalCenter
        text: card.message
    }
    TamiroButton {
        id: close
        anchors { right: parent.right; rightMargin: 6; verticalCenter: parent.verticalCenter }
        visible: card.dismissible
        objectName: card.dismissKey
        kind: TamiroButton.GhostCompact
        icon.name: "x"
        ink: Theme.mutedText
        text: L10n.t("common.close")
        onClicked: card.dismissed()
    }
}
