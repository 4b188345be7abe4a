import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing
import Tamiro.Settings
import Tamiro.Theme

// What the program is built with, and under which licences.
SettingsPage {
    title: L10n.t("settings.openSource")

    AppVersion { id: version }

    TamiroText {
        width: parent.width
        bottomPadding: 12
        text: "Tamiro " + version.state
        style: Theme.bodySmall
        color: Theme.mutedText
    }
    Repeater {
        model: Licenses.components

        SettingsRow {
            required property var modelData
            required property int index

            objectName: "license-" + modelData.file
            title: modelData.name
            value: modelData.license
            isLast: index === Licenses.components.length - 1
            onClicked: Navigator.push("/settings/licenses/" + modelData.file)
        }
    }
}
