import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Scan
import Tamiro.Theme

// Where the user picks the picture to be scanned.
FocusScope {
    id: view

    property var choose // a function that answers with the bytes of a picture, or nothing
    property bool choosing: false

    signal picked(var bytes)

    function pick() {
        choosing = true;
        choose().then(view, bytes => {
            choosing = false;
            if (bytes)
                picked(bytes);
        }, () => {
            choosing = false;
            Overlays.showTamiroNotice(L10n.t("scan.ocrFailed"), TamiroNoticeVariant.Warning);
        });
    }

    Column {
        anchors { left: parent.left; right: parent.right; top: parent.top; bottom: tile.top }
        topPadding: (height - icon.height - hint.height - spacing) / 2
        spacing: 12

        TamiroIcon {
            id: icon
            anchors.horizontalCenter: parent.horizontalCenter
            name: "photo-scan"
            size: 40
            color: Theme.mutedText
        }
        TamiroText {
            id: hint
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            text: L10n.t("scan.captureHint")
        }
    }
    Pressable {
        id: tile
        objectName: "scan-gallery-button"
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 20 }
        implicitHeight: Math.max(44, content.height + 24)
        focus: true
        enabled: !view.choosing
        text: L10n.t("scan.pickGallery")
        TourAnchor.name: "scan.pick"
        onClicked: view.pick()

        background: Rectangle {
            radius: 12
            color: tile.lit || tile.visualFocus ? Qt.tint(Theme.raisedFill, Qt.alpha(Theme.onSurface, 0.08)) : Theme.raisedFill
            FocusRing { control: tile; controlRadius: 12 }
        }
        Column {
            id: content
            anchors.centerIn: parent
            spacing: 4

            TamiroIcon {
                anchors.horizontalCenter: parent.horizontalCenter
                name: "photo"
                size: 18
                color: Theme.mutedText
            }
            TamiroText { text: tile.text }
        }
    }
}
