import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// Adds the wordbook of the user's level; where there is none, it says where to find others.
Column {
    id: offer

    property var starter // a SharedWordbookResponse, or nothing
    property bool adding
    property bool added
    signal clicked()

    width: parent?.width ?? 0
    spacing: 10

    TamiroButton {
        objectName: "welcome-starter-subscribe"
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(implicitWidth, parent.width)
        visible: !!offer.starter
        enabled: !offer.added
        loading: offer.adding
        text: offer.added ? L10n.t("onboarding.starterDone") : L10n.t("onboarding.starterAdd", { name: offer.starter?.name ?? "" })
        onClicked: offer.clicked()
    }
    TamiroParagraph {
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        style: Theme.bodySmall
        color: Theme.mutedText
        text: !offer.starter ? L10n.t("onboarding.starterManual")
            : offer.added ? L10n.t("onboarding.starterNoteDone")
            : L10n.t("onboarding.starterNote", { count: offer.starter.wordCount })
    }
}
