import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// Somebody's work that the program uses, with the way to it.
Column {
    id: source

    property string title
    property string description
    property url address
    property string license
    property url licenseAddress

    width: parent.width
    spacing: 4

    Row {
        spacing: 6
        TextLink {
            text: source.title
            font: Theme.weighted(Theme.bodyMedium, 600)
            color: Theme.onSurface
            onClicked: Qt.openUrlExternally(source.address)
        }
        TamiroIcon {
            anchors.verticalCenter: parent.verticalCenter
            name: "external-link"
            size: 16
        }
    }
    TamiroParagraph {
        width: parent.width
        text: source.description
        style: Theme.bodySmall
        color: Theme.mutedText
    }
    FooterLink {
        visible: source.license && source.licenseAddress.toString()
        text: L10n.t("settings.dataSourceLicenseLabel") + " · " + source.license
        address: source.licenseAddress
    }
}
