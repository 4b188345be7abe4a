import QtQuick
import Tamiro.Core
import Tamiro.GameOcr
import Tamiro.L10n
import Tamiro.Theme

// The picture that was kept of a line.
SheetContent {
    id: sheet

    required property var line // an OcrObservation
    property bool isThere: true
    property bool failed: false

    title: L10n.t("gameOcr.profileHistoryImage")
    Component.onCompleted: profiles.notifier.imageFor(line).then(sheet, url => {
        isThere = url !== undefined;
        image.source = url ?? "";
    }, () => failed = true)

    GameProfiles { id: profiles }
    TamiroLoading {
        width: parent.width
        height: 120
        visible: sheet.isThere && !sheet.failed && image.status !== Image.Ready && image.status !== Image.Error
    }
    Image {
        id: image
        objectName: "game-profile-history-picture"
        readonly property real fit: Math.min(1, parent.width / Math.max(1, implicitWidth),
                                             0.7 * sheet.Window.height / Math.max(1, implicitHeight))

        anchors.horizontalCenter: parent.horizontalCenter
        visible: status === Image.Ready
        width: implicitWidth * fit
        height: implicitHeight * fit
        asynchronous: true
        cache: false
        mipmap: true
        Accessible.role: Accessible.Graphic
        Accessible.name: sheet.line.text || sheet.line.regionLabel
    }
    TamiroParagraph {
        width: parent.width
        visible: !sheet.isThere || sheet.failed || image.status === Image.Error
        text: sheet.isThere ? L10n.t("common.loadFailed") : L10n.t("gameOcr.profileHistoryEmptyImage")
        color: Theme.mutedText
    }
}
