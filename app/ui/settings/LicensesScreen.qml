import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing
import Tamiro.Settings
import Tamiro.Theme

// What the program is built with, and under which licences.
SettingsPage {
    id: screen

    readonly property var components: Licenses.components.filter(component => voices.state || !component.isOfVoices)

    title: L10n.t("settings.openSource")

    AppVersion { id: version }
    VoiceLibraries { id: voices }

    TamiroText {
        width: parent.width
        bottomPadding: 12
        text: "Tamiro " + version.state
        style: Theme.bodySmall
        color: Theme.mutedText
    }
    Repeater {
        model: screen.components

        SettingsRow {
            required property var modelData
            required property int index

            objectName: "license-" + modelData.file
            title: modelData.name
            value: modelData.license
            isLast: index === screen.components.length - 1
            onClicked: Navigator.push("/settings/licenses/" + modelData.file)
        }
    }
}
