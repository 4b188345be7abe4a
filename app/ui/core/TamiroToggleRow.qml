import QtQuick
import Tamiro.Core

// A setting that is on or off; the whole card switches it: `TamiroToggleRow { …; value: …; onChanged: value => … }`.
TamiroSettingCard {
    id: row

    property bool value: false

    signal changed(bool value)

    tappable: true
    opacity: enabled ? 1 : 0.4
    on: value
    onClicked: changed(!value)

    SwitchMark { on: row.value }
}
