import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// A short message with its icon: over the screen as a notice, or inside a page as a banner that can be dismissed.
Rectangle {
    id: card

    required property string message
    required property int variant // TamiroNoticeVariant
    property bool dismissible: false
    property string dismissKey
    readonly property bool isWarning: variant === TamiroNoticeVariant.Warning
    signal dismissed

    implicitWidth: 320
    implicitHeight: text.implicitHeight + 24
    radius: Theme.controlRadius
    color: isWarning ? Qt.tint(Theme.cardBackground, Qt.alpha(Theme.warning, 0.12)) : Theme.raisedFill
    border.color: isWarning ? Qt.alpha(Theme.warning, 0.4) : Theme.outline
    Accessible.role: Accessible.AlertMessage
    Accessible.name: message
}
