import QtQuick
import Tamiro.Core
import Tamiro.Theme

// A time of day that the user can change. `title` says what it is the time of.
Pressable {
    id: field

    required property int hour
    required property int minute
    property string title

    signal changed(int hour, int minute)

    function twoDigits(number) { return String(number).padStart(2, "0") }

    implicitWidth: 160
    implicitHeight: Math.max(44, contentItem.implicitHeight + 16)
    horizontalPadding: 12
    opacity: enabled ? 1 : 0.5
    text: twoDigits(hour) + ":" + twoDigits(minute)
    Accessible.name: title ? title + " " + text : text
    onClicked: Overlays.showDialog(picker, { title: title, hour: hour, minute: minute }).then(field, time => {
        if (time)
            changed(time.hour, time.minute)
    })

    Component { id: picker; TimePickerDialog {} }

    contentItem: Item {
        implicitHeight: label.implicitHeight
        TamiroText {
            id: label
            anchors.verticalCenter: parent.verticalCenter
            text: field.text
            style: Theme.tabular(Theme.bodyMedium)
        }
        TamiroIcon {
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            name: "clock"
        }
    }
    background: Rectangle {
        readonly property real overlay: field.pressed ? 0.12 : field.visualFocus ? 0.10 : field.lit ? 0.08 : 0

        radius: Theme.controlRadius
        color: Qt.tint(Theme.raisedFill, Qt.alpha(Theme.onSurface, overlay))
        FocusRing { control: field }
    }
}
