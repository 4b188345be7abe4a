import QtQuick
import QtQuick.Templates as T
import Tamiro.Core
import Tamiro.GameOcr
import Tamiro.L10n
import Tamiro.Theme

// The translation of the recognized text, in a box as high as that text's field.
Column {
    id: field

    property var vocabulary
    property real fieldHeight

    signal retried

    spacing: 4

    Item {
        width: parent.width
        height: 40

        TamiroText {
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width
            text: L10n.t("gameOcr.translationTitle")
            style: Theme.titleSmall
            Accessible.role: Accessible.Heading
        }
    }
    Rectangle {
        objectName: "game-ocr-translation-field"
        width: parent.width
        height: field.fieldHeight
        radius: Theme.controlRadius
        color: "transparent"
        border { width: 1; color: Theme.outline }

        Flickable {
            id: view
            anchors { fill: parent; margins: 1 }
            contentHeight: translation.height + 22
            boundsBehavior: Flickable.StopAtBounds
            clip: contentHeight > height
            T.ScrollBar.vertical: TamiroScrollBar {}
            ScrollToFocus { flickable: view }

            GameTranslationView {
                id: translation
                x: 12
                y: 11
                width: parent.width - 24
                snapshot: field.vocabulary.snapshot
                idleText: L10n.t(field.vocabulary.autoTranslation ? "gameOcr.translationWaiting" : "gameOcr.translationOff")
                onRetried: field.retried()
            }
        }
    }
}
