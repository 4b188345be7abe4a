import QtQuick
import Tamiro.Core
import Tamiro.Settings
import Tamiro.Theme

// The terms of one component.
SettingsPage {
    id: screen

    required property string file

    title: Licenses.components.find(component => component.file === file)?.name ?? ""

    TamiroText {
        width: parent.width
        text: Licenses.text(screen.file)
        style: Theme.bodySmall
        font.weight: 400
        wrapMode: Text.Wrap
        lineHeight: 1.3
    }
}
