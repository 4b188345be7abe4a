import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Settings
import Tamiro.Theme

// The user's picture, to be changed with a click.
TamiroAvatar {
    id: avatar

    property var user // an AuthUserResponse, or nothing

    function change() {
        Overlays.showTamiroBottomSheet(sources).then(avatar, bytes => {
            if (bytes)
                upload.notifier.submit(bytes).then(avatar,
                    () => Overlays.showTamiroNotice(L10n.t("settings.profile.avatarUpdated")));
        });
    }

    objectName: "profile-avatar"
    size: 88
    avatarUrl: user?.avatarUrl ?? ""
    nickname: user?.nickname ?? ""
    email: user?.email ?? ""
    semanticLabel: L10n.t("settings.profile.changePhoto")
    tappable: !upload.state.loading
    onClicked: change()

    AvatarUploadAction { id: upload }
    Component { id: sources; AvatarSourceSheet {} }

    Rectangle {
        anchors.fill: parent
        z: 1
        visible: upload.state.loading
        radius: width / 2
        color: "#59000000"

        ButtonSpinner {
            anchors.centerIn: parent
            color: "white"
        }
    }
    badge: Rectangle {
        z: 2
        width: 32
        height: 32
        radius: 16
        color: Theme.primary
        border { width: 2; color: Theme.surface }
        opacity: upload.state.loading ? 0.6 : 1

        TamiroIcon {
            anchors.centerIn: parent
            name: "camera"
            size: 16
            color: Theme.onPrimary
        }
    }
}
