import QtQuick
import Tamiro.Core
import Tamiro.Theme

// A small link into the browser.
TextLink {
    property url address

    font: Theme.bodySmall
    color: Theme.mutedText
    underline: true
    onClicked: Qt.openUrlExternally(address)
}
