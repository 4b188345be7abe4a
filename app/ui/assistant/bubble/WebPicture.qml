import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// A picture of Wikimedia Commons, with who made it and a way to its page.
Column {
    id: block

    required property int index
    required property var record // a CommonsImageFile
    property real maximumWidth
    readonly property var found: picture.state?.value
    readonly property bool isLoading: (picture.state?.loading ?? true) || (!!found && image.status <= RoundedImage.Loading)

    spacing: 6

    CommonsPicture {
        id: picture
        key: block.record.title
    }
    RoundedImage {
        id: image
        readonly property real fitting: Math.min(1, block.maximumWidth / pictureSize.width, 132 / pictureSize.height)

        visible: status === RoundedImage.Ready
        width: pictureSize.width * fitting
        height: pictureSize.height * fitting
        largestSide: 512
        radius: Theme.controlRadius
        fromWeb: true
        bytes: block.found?.bytes ?? ""
        Accessible.role: Accessible.Graphic
        Accessible.name: block.record.title.replace(/_/g, " ")
    }
    Row {
        visible: !image.visible
        height: block.isLoading ? 132 : 24 // as high as the picture will be
        spacing: 8

        ButtonSpinner {
            anchors.verticalCenter: parent.verticalCenter
            visible: block.isLoading
            size: 16
            color: Theme.mutedText
        }
        TamiroText {
            anchors.verticalCenter: parent.verticalCenter
            text: L10n.t(block.isLoading ? "assistant.webImageLoading" : "assistant.webImageFailed")
            style: Theme.bodySmall
            color: Theme.mutedText
        }
    }
    TamiroText {
        width: Math.min(Math.ceil(implicitWidth), block.maximumWidth)
        visible: text && image.visible
        text: block.found?.attribution ?? ""
        style: Theme.labelSmall
        color: Theme.mutedText
    }
    SourceChip {
        objectName: "assistant-image-open-" + block.index
        maximumWidth: block.maximumWidth
        icon.name: "external-link"
        text: L10n.t("assistant.webImageOpen")
        onClicked: AssistantLink.open(block.found?.page ?? block.record.page)
    }
}
