import QtQuick
import Tamiro.Basics
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// A kana and how to write it.
Column {
    id: diagram

    required property string kana

    spacing: 4

    TamiroText {
        anchors.horizontalCenter: parent.horizontalCenter
        text: diagram.kana
        style: Theme.displayLarge
        font.letterSpacing: 0
    }
    TamiroText {
        anchors.horizontalCenter: parent.horizontalCenter
        text: Kana.phonetic(diagram.kana, L10n.language === "ko")
        style: Theme.bodyLarge
        color: Theme.mutedText
    }
    Item {
        width: parent.width
        height: drawing.visible ? drawing.height + 24 : 0

        SvgPicture {
            id: drawing
            objectName: "stroke-svg-" + diagram.kana
            anchors.centerIn: parent
            width: 240
            height: 240
            visible: source
            source: Kana.strokeDrawing(diagram.kana)
            color: Theme.onSurface
            Accessible.role: Accessible.Graphic
            Accessible.name: L10n.t("basics.strokeOrder")
        }
    }
    TamiroParagraph {
        width: parent.width
        visible: text
        horizontalAlignment: Text.AlignHCenter
        text: L10n.t(Kana.strokeDirection(diagram.kana))
        color: Theme.mutedText
    }
}
