import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Scan
import Tamiro.Theme

// A word that a scan has found: to be chosen, unless the user has it or the dictionary doesn't.
CardButton {
    id: tile

    required property var word // an ExtractedWord
    property bool owned: false
    property bool selected: false
    property string checkKey
    readonly property bool selectable: word.isResolved && !owned
    readonly property string remark: owned ? L10n.t("wordForm.alreadyAdded") : selectable ? word.meaning : ""

    signal choice

    implicitHeight: texts.height + 24
    borderColor: Theme.raisedFill
    opens: !owned
    on: selectable ? selected : undefined
    text: word.term
    Accessible.description: [word.reading, remark || L10n.t("scan.noDictMatch"), word.jlptLevel > 0 ? "N" + word.jlptLevel : ""]
        .filter(part => part).join(", ")
    onClicked: {
        if (selectable)
            choice();
        else if (!owned)
            Overlays.showTamiroNotice(L10n.t("scan.noDictMatchDetail"), TamiroNoticeVariant.Warning);
    }

    component Chip: Rectangle {
        property alias label: chipText.text
        property alias ink: chipText.color

        implicitWidth: chipText.implicitWidth + 16
        implicitHeight: chipText.implicitHeight + 4
        radius: 4
        color: Theme.raisedFill

        TamiroText {
            id: chipText
            x: 8
            y: 2
            style: Theme.labelLarge
            color: Theme.mutedText
        }
    }

    CheckMark {
        id: mark
        objectName: tile.checkKey
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        checked: tile.selected
        opacity: tile.selectable ? 1 : 0.4
    }
    Column {
        id: texts
        anchors { left: mark.right; leftMargin: 12; right: level.left; rightMargin: 12 }
        y: 12
        spacing: 4

        Item {
            width: parent.width
            height: term.height

            TamiroText {
                id: term
                width: Math.min(implicitWidth, parent.width * 0.6)
                text: tile.word.term
                style: Theme.titleMedium
                color: tile.selectable ? Theme.onSurface : Theme.mutedText
            }
            TamiroText {
                id: reading
                anchors { left: term.right; leftMargin: 8; baseline: term.baseline }
                width: Math.min(implicitWidth, parent.width - x - (adjusted.visible ? adjusted.width + 8 : 0))
                text: tile.word.reading === tile.word.term ? "" : tile.word.reading
                style: Theme.bodySmall
                color: Theme.mutedText
            }
            Chip {
                id: adjusted
                anchors { left: reading.right; leftMargin: reading.text ? 8 : 0; verticalCenter: parent.verticalCenter }
                visible: tile.word.isAdjusted
                label: L10n.t("scan.matchVariant")
            }
        }
        TamiroText {
            width: parent.width
            visible: text
            text: tile.remark
            style: tile.owned ? Theme.bodySmall : Theme.bodyMedium
            color: tile.owned ? Theme.mutedText : Theme.accent
        }
        Chip {
            visible: !tile.owned && !tile.word.isResolved
            label: L10n.t("scan.noDictMatch")
            ink: Theme.warningText
            color: Qt.tint(Theme.cardBackground, Qt.alpha(Theme.warning, 0.12))
            border { width: 1; color: Qt.alpha(Theme.warning, 0.4) }
        }
    }
    Chip {
        id: level
        anchors { right: parent.right; rightMargin: 16; verticalCenter: parent.verticalCenter }
        visible: tile.word.jlptLevel > 0
        width: visible ? implicitWidth : 0
        label: "N" + tile.word.jlptLevel
    }
}
