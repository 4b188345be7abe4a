import QtQuick
import Tamiro.Basics
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing

// The grammar points of a JLPT level, with a search.
FocusScope {
    id: screen
    focus: true

    property string level // as the route has it: "n5"

    readonly property int number: Grammar.levelFrom(level)
    readonly property real columnWidth: Math.min(width, 720)
    readonly property var list: points.state?.value

    GrammarLevel {
        id: points
        key: screen.number
    }

    TamiroHeader {
        id: header
        anchors.horizontalCenter: parent.horizontalCenter
        width: screen.columnWidth
        title: L10n.t("basics.grammarLevel", { n: screen.number })
        back: () => Navigator.pop()
        BasicsHomeAction {}
    }
    TamiroListToolbar {
        id: toolbar
        anchors { top: header.bottom; horizontalCenter: parent.horizontalCenter }
        width: screen.columnWidth - 40
        searchKey: "grammar-level-search"
        hint: L10n.t("basics.grammarSearchHint")
        showSort: false
        TourAnchor.name: "grammar.search"
        onSubmitted: text => points.notifier.search(text)
    }
    AsyncView {
        anchors { top: toolbar.bottom; topMargin: 12; left: parent.left; right: parent.right; bottom: parent.bottom }
        value: points.state
        retry: () => points.invalidate()
        isEmpty: list => list.items.length === 0
        skeleton: SkeletonList {
            count: 15
            itemHeight: 32
            textHeight: 40
            horizontalPadding: (screen.width - screen.columnWidth) / 2 + 20
        }
        empty: TamiroEmptyState {
            objectName: "grammar-level-empty"
            icon: "search"
            title: L10n.t("basics.grammarEmpty")
        }
        RecordList {
            id: cards
            sideMargin: (width - screen.columnWidth) / 2 + 20
            label: L10n.t("basics.grammarLevel", { n: screen.number })
            records: screen.list?.items
            isLoading: screen.list?.reloading ?? false
            hasMore: screen.list?.hasMore ?? false
            isAppending: screen.list?.isAppending ?? false
            hasFailed: screen.list?.pageFailed ?? false
            nearEndDistance: 400
            opacity: isLoading ? 0.5 : 1
            onNearEnd: points.notifier.loadMore()

            delegate: GrammarCard {
                required property var record
                required property int index
                objectName: "grammar-item-" + record.id
                width: cards.rowWidth
                focusPolicy: Qt.ClickFocus
                point: record
                onActiveFocusChanged: if (activeFocus)
                    cards.currentIndex = index
                onClicked: Navigator.push("/settings/basics/grammar/n" + screen.number + "/" + record.id)
            }
        }
    }
}
