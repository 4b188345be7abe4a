import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing
import Tamiro.Wordbooks

// The wordbooks that others share, and those that come with the program.
FocusScope {
    id: screen
    focus: true

    readonly property var list: wordbooks.state?.value
    readonly property int scope: list?.scope ?? WordbookBrowseScope.User

    WordbookBrowse { id: wordbooks }

    TamiroHeader {
        id: header
        width: parent.width
        title: L10n.t("wordbooks.findShared")
        back: () => Navigator.pop()

        RefreshAction {
            objectName: "browse-refresh-button"
            onClicked: wordbooks.invalidate()
        }
    }
    SegmentedControl {
        id: scopes
        x: 20
        y: header.height
        width: parent.width - 40
        TourAnchor.name: "wordbook-browse.scope"
        value: screen.scope
        options: [
            { value: WordbookBrowseScope.User, label: L10n.t("wordbooks.tabUserWordbooks"), key: "wordbook-browse-scope-user" },
            { value: WordbookBrowseScope.System, label: L10n.t("wordbooks.tabDefaultWordbooks"), key: "wordbook-browse-scope-system" }
        ]
        onChanged: value => wordbooks.notifier.setScope(value)
    }
    TamiroListToolbar {
        id: toolbar
        x: 20
        anchors { top: scopes.bottom; topMargin: 12 }
        width: parent.width - 40
        searchKey: "wordbook-browse-search-input"
        hint: L10n.t("wordbooks.searchPlaceholder")
        searched: screen.list?.appliedQuery
        onSubmitted: text => wordbooks.notifier.search(text)

        showSort: screen.scope === WordbookBrowseScope.User
        sortButtonKey: "wordbook-browse-sort-button"
        sortLabel: L10n.t("wordbooks.sort.label")
        sortValue: screen.list?.sortOrder ?? SharedWordbookSort.ImportCount
        sortOptions: [
            { value: SharedWordbookSort.ImportCount, label: L10n.t("wordbooks.sort.importCount"), icon: "trending-up", key: "wordbook-browse-sort-importCount" },
            { value: SharedWordbookSort.Newest, label: L10n.t("wordbooks.sort.newest"), icon: "clock", key: "wordbook-browse-sort-newest" },
            { value: SharedWordbookSort.Name, label: L10n.t("wordbooks.sort.name"), icon: "sort-ascending-letters", key: "wordbook-browse-sort-name" }
        ]
        onSortChanged: value => wordbooks.notifier.setSort(value)
    }
    AsyncView {
        anchors { top: toolbar.bottom; topMargin: 12; left: parent.left; right: parent.right; bottom: parent.bottom }
        value: wordbooks.state
        retry: () => wordbooks.invalidate()
        isEmpty: list => list.visible.length === 0
        skeleton: SkeletonList {
            count: 15
            itemHeight: 90
            textHeight: 54
        }
        empty: TamiroEmptyState {
            readonly property bool isSearch: !!screen.list?.appliedQuery
            icon: isSearch ? "search" : "library"
            title: L10n.t(isSearch ? "wordbooks.noResults" : "wordbooks.noSharedWordbooks")
        }
        RecordList {
            id: cards
            label: L10n.t("wordbooks.findShared")
            records: screen.list?.visible
            isLoading: wordbooks.state.loading

            delegate: WordbookCard {
                required property var record
                required property int index
                objectName: record.id
                width: cards.rowWidth
                focusPolicy: Qt.ClickFocus
                wordbook: record
                subscribed: screen.list?.isSubscribed(record.id) ?? false
                TourAnchor.name: index === 0 ? "wordbook-browse.card" : ""
                onClicked: Navigator.push("/wordbooks/browse/" + record.id, screen.list.importArgs(record))
                onActiveFocusChanged: if (activeFocus)
                    cards.currentIndex = index
            }
        }
    }
}
