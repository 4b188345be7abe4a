import QtQuick
import QtQuick.Templates as T
import Tamiro.Api
import Tamiro.Core
import Tamiro.Theme
import Tamiro.Words

// The card of a kanji beside the place where it was pressed.
Rectangle {
    id: popover

    property alias character: lookup.key
    readonly property var found: lookup.state?.value

    implicitWidth: 288
    implicitHeight: card.height + 2
    radius: Theme.cardRadius
    color: Theme.cardBackground
    border.color: Theme.outline

    KanjiInfo { id: lookup }
    TamiroShadow {
        anchors.fill: parent
        z: -1
        radius: parent.radius
    }
    Flickable {
        anchors { fill: parent; margins: 1 }
        contentHeight: card.height
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        T.ScrollBar.vertical: TamiroScrollBar {}

        KanjiCard {
            id: card
            width: parent.width
            character: popover.character
            status: popover.found?.status ?? KanjiCardStatus.Loading
            details: popover.found?.details
            report: () => {
                const Detail = Api.SubmitErrorReportRequestDetail;
                Overlays.dismissAnchoredPopover();
                DictionaryErrors.report([Detail.Meaning, Detail.KanjiReading], { kanjiCharacter: popover.character });
            }
        }
    }
}
