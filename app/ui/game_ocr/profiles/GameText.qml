import QtQuick
import Tamiro.Theme

// Text as it was read, to select and copy.
TextEdit {
    id: edit

    property font style: Theme.bodyMedium

    readOnly: true
    selectByMouse: true
    activeFocusOnPress: true
    textFormat: TextEdit.PlainText
    wrapMode: TextEdit.Wrap
    font: style
    color: Theme.onSurface
    selectionColor: Qt.alpha(Theme.accent, 0.35)
    selectedTextColor: color
    Accessible.role: Accessible.StaticText
    Accessible.name: text
}
