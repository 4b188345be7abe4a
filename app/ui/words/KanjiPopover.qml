import QtQuick
import Tamiro.Api
import Tamiro.Core
import Tamiro.Theme
import Tamiro.Words

// The card of a kanji beside the place where it was pressed.
PopoverCard {
    id: popover

    property alias character: lookup.key
    readonly property var found: lookup.state?.value

    implicitWidth: 288
    radius: Theme.cardRadius
    label: character

    KanjiInfo { id: lookup }
    KanjiCard {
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
