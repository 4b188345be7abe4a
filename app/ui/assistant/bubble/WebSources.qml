import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.L10n
import Tamiro.State
import Tamiro.Theme

// The web pages that a reply cites, numbered as in its text, and pictures of Wikimedia Commons: those it links to, or
// what the learner has searched for there.
Column {
    id: block

    required property var record // an AssistantRow
    property real maximumWidth
    property string query // of the last search
    readonly property var found: search.state?.value
    readonly property bool isSearching: search.state?.loading ?? false
    readonly property bool hasSearched: query && !isSearching
    readonly property var sources: record.webSources

    function find() {
        Overlays.showTamiroPrompt({
            title: L10n.t("assistant.webImageSearch"),
            hintText: L10n.t("assistant.webImageSearchHint"),
            initialValue: query || ReplyPictures.suggestionIn(record),
            maxLength: 80,
            inputKey: "assistant-image-search-input",
            confirmLabel: L10n.t("common.search"),
            confirmKey: "assistant-image-search-submit"
        }).then(block, text => {
            if (!text)
                return;
            if (text === query)
                search.invalidate();
            query = text;
        });
    }

    spacing: 8

    CommonsSearch {
        id: search
        key: block.query || undefined
    }
    Repeater {
        model: RecordModel {
            records: block.hasSearched && block.found?.length ? block.found : ReplyPictures.linkedIn(block.record)
        }
        WebPicture { maximumWidth: block.maximumWidth }
    }
    TamiroText {
        width: Math.min(Math.ceil(implicitWidth), block.maximumWidth)
        visible: text
        text: block.isSearching ? L10n.t("assistant.webImageLoading")
            : !block.query || block.found?.length ? ""
            : block.found ? L10n.t("assistant.webImageSearchEmpty", { query: block.query }) : L10n.t("assistant.webImageFailed")
        wrapMode: Text.Wrap
        style: Theme.bodySmall
        color: Theme.mutedText
        News { message: block.isSearching ? "" : parent.text }
    }
    SourceChip {
        objectName: "assistant-image-search-open"
        maximumWidth: block.maximumWidth
        icon.name: "photo-search"
        text: L10n.t("assistant.webImageSearch")
        enabled: !block.isSearching
        onClicked: block.find()
    }
    Loader {
        active: block.hasSearched
        sourceComponent: SourceChip {
            objectName: "assistant-image-google-open"
            maximumWidth: block.maximumWidth
            icon.name: "external-link"
            text: L10n.t("assistant.webImageSearchGoogle", { query: block.query })
            onClicked: AssistantLink.open(ReplyPictures.searchPage(block.query))
        }
    }
    SourceHeading {
        visible: block.sources.length > 0
        text: L10n.t("assistant.webSources")
    }
    Repeater {
        model: block.sources.length

        SourceChip {
            id: chip
            readonly property var source: block.sources[index]

            objectName: "assistant-websource-open-" + index
            maximumWidth: block.maximumWidth
            text: "[" + (index + 1) + "] " + source.title
            onClicked: AssistantLink.open(source.url)
            HoverHandler { id: pointer }
            Loader {
                active: pointer.hovered || chip.visualFocus
                sourceComponent: TamiroTooltip {
                    parent: chip
                    visible: true
                    text: chip.source.title + "\n" + new URL(chip.source.url).hostname
                }
            }
        }
    }
}
