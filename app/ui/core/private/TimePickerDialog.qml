import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// Asks for a time of day, always in 24 hours; closes with {hour, minute}.
TamiroDialog {
    id: dialog

    required property int hour
    required property int minute

    acceptKey: "time-picker-accept"
    cancelKey: "time-picker-cancel"
    initialFocus: hours
    onAccepted: Overlays.close({ hour: hours.value, minute: minutes.value })

    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        spacing: 8

        TimeSpinner { id: hours; objectName: "time-picker-hour"; label: L10n.t("common.hour"); to: 23; value: dialog.hour }
        TamiroText {
            anchors.verticalCenter: parent.verticalCenter
            text: ":"
            style: Theme.displaySmall
            Accessible.ignored: true
        }
        TimeSpinner { id: minutes; objectName: "time-picker-minute"; label: L10n.t("common.minute"); to: 59; value: dialog.minute }
    }
}
