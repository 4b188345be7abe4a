import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// A step of a guide with pictures.
Column {
    id: step

    property string title
    property string body
    property var screenshot // a ManualScreenshot, or nothing
    property string followUp

    width: parent?.width ?? 0
    spacing: 8

    TamiroParagraph {
        width: parent.width
        text: step.title
        style: Theme.titleSmall
        Accessible.role: Accessible.Heading
    }
    TamiroParagraph {
        width: parent.width
        text: step.body
    }
    Loader {
        width: parent.width
        active: step.screenshot !== undefined
        visible: active
        sourceComponent: Rectangle {
            objectName: "safari-guide-image-" + step.screenshot.name
            implicitHeight: width / step.screenshot.aspectRatio
            radius: Theme.controlRadius
            color: Theme.cardBackground
            border { width: 1; color: Theme.outline }
            Accessible.role: Accessible.Graphic
            Accessible.name: L10n.t(step.screenshot.label)

            RoundedImage {
                id: picture
                anchors.fill: parent
                radius: parent.radius
                source: step.screenshot.source
            }
            TamiroLoading {
                anchors.centerIn: parent
                visible: picture.status === RoundedImage.Loading
            }
            TamiroText {
                anchors.centerIn: parent
                visible: picture.status === RoundedImage.Error
                text: L10n.t("manual.safari.imageUnavailable")
                color: Theme.mutedText
            }
        }
    }
    TamiroParagraph {
        width: parent.width
        visible: text
        text: step.followUp
    }
}
