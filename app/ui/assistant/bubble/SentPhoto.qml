import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// A photo of a sent message; a click shows it large.
Pressable {
    id: photo

    required property var record // a SentAttachment
    readonly property var state: file.state
    readonly property bool isMissing: !!state && !state.loading && !state.hasFailure && !state.hasValue
    readonly property bool isBroken: picture.status === RoundedImage.Error

    objectName: "assistant-sent-image-" + record.id
    width: 96
    height: 96
    enabled: !!state?.hasValue
    text: L10n.t(isMissing ? "assistant.attachmentMissing" : "assistant.attachmentImageLabel")
    onClicked: MessageActions.showPhoto(state.value)

    AttachmentBytes {
        id: file
        key: photo.record.key
    }

    background: Rectangle {
        radius: Theme.controlRadius
        color: Qt.alpha(Theme.onPrimary, 0.12)

        TamiroIcon {
            anchors.centerIn: parent
            visible: picture.status !== RoundedImage.Ready
            name: photo.isMissing || photo.isBroken ? "photo-off" : "photo"
            size: 28
            color: Theme.onPrimary
        }
        RoundedImage {
            id: picture
            anchors.fill: parent
            largestSide: 256
            radius: Theme.controlRadius
            bytes: photo.state?.value ?? ""
        }
        FocusRing { control: photo }
    }
}
