import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// A JLPT level to be picked from a sheet: `JlptLevelField { level: word.jlptLevel; onChanged: level => … }`.
Pressable {
    id: field

    property int level: 0 // 0 for none
    property bool allowNone: false
    property bool loading: false // says nothing yet

    signal changed(int level)

    function levelName(level) { return level > 0 ? "N" + level : L10n.t("wordForm.jlptNone") }

    implicitWidth: 160
    implicitHeight: Math.max(44, contentItem.implicitHeight + 16)
    horizontalPadding: 12
    opacity: enabled ? 1 : 0.5
    text: loading ? "" : levelName(level)
    Accessible.name: L10n.t("wordForm.jlptLevel") + " " + text
    onClicked: Overlays.showOptionPicker({
        title: L10n.t("wordForm.jlptLevel"),
        value: level,
        options: (allowNone ? [0, 5, 4, 3, 2, 1] : [5, 4, 3, 2, 1]).map(
            level => ({ value: level, label: levelName(level), key: "word-form-jlpt-" + (level || "none") }))
    }).then(field, level => {
        if (level !== undefined)
            changed(level);
    })

    contentItem: Item {
        implicitHeight: label.implicitHeight
        TamiroText {
            id: label
            anchors.verticalCenter: parent.verticalCenter
            text: field.text
            style: Theme.bodyLarge
            color: field.level > 0 ? Theme.onSurface : Theme.mutedText
        }
        TamiroIcon {
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            name: "chevron-down"
        }
    }
    background: Rectangle {
        radius: Theme.controlRadius
        color: field.pressed ? Qt.alpha(Theme.onSurface, 0.08) : "transparent"
        border.width: 1
        border.color: field.hovered ? Theme.strongBorder : Theme.outline
        FocusRing { control: field }
    }
}
