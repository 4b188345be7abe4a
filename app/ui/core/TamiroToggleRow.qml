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
    Accessible.role: Accessible.CheckBox
    Accessible.name: title
    Accessible.description: description
    Accessible.checkable: true
    Accessible.checked: value
    onClicked: changed(!value)

    TamiroSwitch {
        checked: row.value
        opacity: 1
        enabled: false // the card takes the clicks
        focusPolicy: Qt.NoFocus
        Accessible.ignored: true
    }
}
