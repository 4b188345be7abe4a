import QtQuick
import Tamiro.Core
import Tamiro.Idioms
import Tamiro.L10n
import Tamiro.Routing

// The catalogue of idioms, by kind and by search.
FocusScope {
    id: screen
    focus: true

    readonly property var list: idioms.state?.value

    IdiomBrowse { id: idioms }

    TamiroHeader {
        id: header
        width: parent.width
        title: L10n.t("idiomBrowse.title")
        back: () => Navigator.pop()
    }
    TamiroListToolbar {
        id: toolbar
        x: 20
        y: header.height
        width: parent.width - 40
        TourAnchor.name: "idioms.toolbar"
        searchKey: "idiom-browse-search"
        hint: L10n.t("idiomBrowse.searchHint")
        searched: screen.list?.query
        onSubmitted: text => idioms.notifier.search(text)

        sortButtonKey: "idiom-browse-kind-button"
        sortLabel: L10n.t("idiomBrowse.kindFilter")
        sortValue: screen.list?.kind ?? IdiomKind.All
        sortOptions: [
            { value: IdiomKind.All, label: L10n.t("idiomBrowse.all"), icon: "category", key: "idiom-kind-all" },
            { value: IdiomKind.Kanyouku, label: L10n.t("idiomBrowse.kanyouku"), icon: "message-2", key: "idiom-kind-kanyouku" },
            { value: IdiomKind.Kotowaza, label: L10n.t("idiomBrowse.kotowaza"), icon: "quote", key: "idiom-kind-kotowaza" },
            { value: IdiomKind.Yojijukugo, label: L10n.t("idiomBrowse.yojijukugo"), mark: "四", key: "idiom-kind-yojijukugo" }
        ]
        onSortChanged: value => idioms.notifier.setKind(value)
    }
    AsyncView {
        anchors { top: toolbar.bottom; topMargin: 12; left: parent.left; right: parent.right; bottom: parent.bottom }
        value: idioms.state
        retry: () => idioms.invalidate()
        isEmpty: list => list.idioms.length === 0
        skeleton: SkeletonList {
            count: 15
            itemHeight: 57
            textHeight: 30
        }
        empty: TamiroEmptyState {
            objectName: "idiom-browse-empty"
            icon: "search"
            title: L10n.t("idiomBrowse.empty")
        }
        RecordList {
            id: cards
            label: L10n.t("idiomBrowse.title")
            records: screen.list?.idioms
            isLoading: screen.list?.reloading ?? false
            hasMore: screen.list?.hasMore ?? false
            isAppending: screen.list?.isAppending ?? false
            hasFailed: screen.list?.pageFailed ?? false
            nearEndDistance: 400
            opacity: isLoading ? 0.5 : 1
            onNearEnd: idioms.notifier.loadMore()

            delegate: IdiomCard {
                required property var record
                required property int index
                objectName: record.id
                width: cards.rowWidth
                focusPolicy: Qt.NoFocus
                onPressed: cards.takeClick(this)
                idiom: record
                TourAnchor.name: index === 0 ? "idioms.card" : ""
                onActiveFocusChanged: if (activeFocus)
                    cards.currentIndex = index
            }
        }
    }
}
