import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Scan
import Tamiro.Theme

// The JLPT levels whose words are selected, to be changed in a sheet.
Pressable {
    id: field

    property var preset: [] // of levels; 0 for words without one

    signal changed(var preset)

    function jlptPresetLabel() {
        const levels = Array.from(preset);
        if (levels.length === 0)
            return L10n.t("scan.jlptPresetEmpty");
        const lowest = Math.min(...levels.map(level => level || Infinity));
        const head = lowest === Infinity ? L10n.t("scan.jlptPresetUnclassified") : "N" + lowest;
        return levels.length > 1 ? head + " + " + (levels.length - 1) : head;
    }

    objectName: "scan-jlpt-preset"
    implicitWidth: label.implicitWidth + 42
    implicitHeight: Math.max(36, label.implicitHeight + 12)
    text: jlptPresetLabel()
    Accessible.name: L10n.t("scan.jlptPresetTitle") + " " + text
    onClicked: Overlays.showTamiroBottomSheet(sheet, {}, { isScrollControlled: true })

    background: Rectangle {
        radius: 8
        color: field.pressed ? Qt.alpha(Theme.onSurface, 0.08) : "transparent"
        border { width: 1; color: field.lit ? Theme.mutedText : Theme.strongBorder }
        FocusRing { control: field; controlRadius: 8 }
    }
    TamiroText {
        id: label
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        text: field.text
        style: Theme.bodySmall
    }
    TamiroIcon {
        anchors { right: parent.right; rightMargin: 10; verticalCenter: parent.verticalCenter }
        name: "chevron-down"
        size: 14
    }
    Component {
        id: sheet
        ScanJlptPresetSheet {
            preset: Array.from(field.preset)
            onChanged: preset => field.changed(preset)
        }
    }
}
