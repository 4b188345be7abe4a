import QtQuick
import Tamiro.Theme

// Text that can be selected and copied, but not changed.
TextEdit {
    readOnly: true
    selectByMouse: true
    activeFocusOnTab: true
    textFormat: TextEdit.PlainText
    wrapMode: TextEdit.Wrap
    font: Theme.bodyLarge
    color: Theme.onSurface
    selectionColor: Qt.alpha(Theme.accent, 0.35)
    selectedTextColor: color
    Accessible.role: Accessible.StaticText
    Accessible.name: text
}
