import QtQuick
import Tamiro.Core
import Tamiro.Theme

// A setting that is on or off; the whole card switches it: `TamiroToggleRow { …; value: …; onChanged: value => … }`.
TamiroSettingCard {
    id: row

    property bool value: false

    signal changed(bool value)

    tappable: true
    opacity: enabled ? 1 : 0.4
    // For the keyboard and for screen readers it is the switch.
    focusPolicy: Qt.NoFocus
    Accessible.ignored: true
    onClicked: changed(!value)

    TamiroSwitch {
        checked: row.value
        text: row.title
        opacity: 1
        Accessible.name: row.title
        Accessible.description: row.description
        onClicked: row.changed(!row.value)
    }
}
