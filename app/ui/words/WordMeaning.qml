import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme
import Tamiro.Words

// What the learner wrote down as a word's meaning, and what the dictionary says where that adds to it. Another reading
// than the word's own has only the dictionary's.
Column {
    id: block

    property string meaning
    property var dictionaryMeanings: []
    property var knownMeanings: [dictionaryMeanings] // the same in each language: the word may have been saved in another
    property bool isOwnRowSelected: true
    property bool keepsRoom: false // for what the dictionary says, which would push the page down when it comes

    // Definitions hold commas, too: both are compared by what stands between those.
    function partsOf(text) { return text.split(",").map(part => part.trim()).filter(part => part) }
    readonly property var ownParts: partsOf(meaning)
    readonly property var knownParts: partsOf(Array.from(dictionaryMeanings).join(","))
    // Words begin with the first that the dictionary says, which may be too long for them: the learner hasn't written
    // that.
    function isSaidIn(known) {
        return ownParts.every((part, index) => part === known[index]
            || (part.endsWith("…") && (known[index] ?? "").startsWith(part.slice(0, -1))));
    }
    readonly property bool isOwn: !Array.from(knownMeanings).some(known => isSaidIn(partsOf(Array.from(known).join(","))))
    readonly property bool isRedundant: ownParts.join() === knownParts.join()
    readonly property bool showsBoth: isOwnRowSelected && dictionaryMeanings.length > 0 && !isRedundant
    readonly property bool hasRoom: showsBoth || (keepsRoom && isOwnRowSelected)
    readonly property bool isNamed: showsBoth && isOwn

    spacing: 4

    TamiroText {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: block.isNamed || (block.keepsRoom && block.isOwnRowSelected)
        opacity: block.isNamed ? 1 : 0
        text: L10n.t("wordDetail.myMeaning")
        style: Theme.labelLarge
        color: Theme.mutedText
    }
    TamiroParagraph {
        objectName: "word-detail-meaning"
        width: parent.width
        visible: block.isOwnRowSelected
        horizontalAlignment: Text.AlignHCenter
        text: block.meaning
        joinsLines: true
        style: Theme.titleMedium
        leading: 1.45
    }
    Item { width: 1; height: 6; visible: block.hasRoom }
    DictionaryMeaningLine {
        width: parent.width
        visible: block.hasRoom || (!block.isOwnRowSelected && meanings.length > 0)
        opacity: block.showsBoth || !block.isOwnRowSelected ? 1 : 0
        meanings: block.dictionaryMeanings
        emphasised: !block.isOwnRowSelected
    }
}
