import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Settings

// Where a new picture comes from. It closes with the bytes of the cut picture.
SheetContent {
    id: sheet

    property bool choosing: false

    function choose() {
        choosing = true;
        upload.notifier.choosePicture().then(sheet, bytes => Overlays.close(bytes), () => {
            choosing = false;
            Overlays.showTamiroNotice(L10n.t("settings.profile.avatarUploadFailed"), TamiroNoticeVariant.Warning);
        });
    }

    title: L10n.t("settings.profile.changePhoto")

    AvatarUploadAction { id: upload }

    PickerSheetRow {
        objectName: "profile-avatar-source-gallery"
        icon.name: "photo"
        text: L10n.t("settings.profile.pickGallery")
        focus: true
        enabled: !sheet.choosing
        onClicked: sheet.choose()
    }
}
