import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// Who is signed in; leads to the profile.
Pressable {
    id: card

    required property var user // an AuthUserResponse
    readonly property string nickname: user.nickname ?? ""

    width: parent?.width ?? implicitWidth
    implicitWidth: 320
    implicitHeight: 76
    text: nickname ? nickname + ", " + user.email : user.email

    background: Rectangle {
        readonly property real overlay: card.pressed ? 0.12 : card.visualFocus ? 0.10 : card.lit ? 0.05 : 0

        radius: Theme.cardRadius
        color: Qt.tint(Theme.raisedFill, Qt.alpha(Theme.onSurface, overlay))
        FocusRing { control: card; controlRadius: Theme.cardRadius }
    }
    TamiroAvatar {
        id: avatar
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        size: 44
        avatarUrl: card.user.avatarUrl ?? ""
        nickname: card.nickname
        email: card.user.email
        semanticLabel: L10n.t("settings.profile.avatarLabel")
    }
    Column {
        anchors { left: avatar.right; leftMargin: 12; right: chevron.left; rightMargin: 8; verticalCenter: parent.verticalCenter }
        spacing: 2

        TamiroText {
            width: parent.width
            text: card.nickname || card.user.email
            style: Theme.titleSmall
        }
        TamiroText {
            width: parent.width
            visible: card.nickname
            text: card.user.email
            style: Theme.bodySmall
            color: Theme.mutedText
        }
    }
    TamiroIcon {
        id: chevron
        anchors { right: parent.right; rightMargin: 16; verticalCenter: parent.verticalCenter }
        name: "chevron-right"
    }
}
