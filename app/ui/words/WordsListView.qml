import QtQuick
import QtQuick.Templates as T
import Tamiro.Core
import Tamiro.L10n
import Tamiro.State
import Tamiro.Theme
import Tamiro.Words

// The rows of the word list. Only those in view exist.
ListView {
    id: view

    property var list // a WordsListState
    property bool isLoading: false // another list is on its way
    readonly property bool hasMore: list ? !list.query && list.words.length < list.totalCount : false

    signal nearEnd
    signal opened(var word)
    signal swept(var word)

    function askForMore() {
        if (hasMore && visible && contentY + height >= originY + contentHeight - 300)
            nearEnd();
    }

    model: RecordModel { records: view.list?.words }
    reuseItems: true
    spacing: 8
    topMargin: 4
    clip: true
    keyNavigationEnabled: false
    activeFocusOnTab: true
    Accessible.role: Accessible.List
    Accessible.name: L10n.t("words.title")
    T.ScrollBar.vertical: TamiroScrollBar {}

    // A failed page changes none of these, so it is only asked for again when the user moves the list.
    onContentYChanged: askForMore()
    onContentHeightChanged: Qt.callLater(askForMore)
    onHeightChanged: Qt.callLater(askForMore)
    onVisibleChanged: Qt.callLater(askForMore)
    WheelHandler {
        blocking: false // for a list too short to move
        onWheel: view.askForMore()
    }
    onIsLoadingChanged: if (!isLoading)
        positionViewAtBeginning()

    Keys.onUpPressed: select(currentIndex - 1)
    Keys.onDownPressed: select(currentIndex + 1)
    Keys.onPressed: event => {
        const page = Math.max(1, Math.floor(height / 64) - 1);
        const step = { [Qt.Key_PageUp]: -page, [Qt.Key_PageDown]: page, [Qt.Key_Home]: -count, [Qt.Key_End]: count }[event.key];
        event.accepted = step !== undefined;
        if (step)
            select(currentIndex + step);
    }
    function select(index) {
        currentIndex = Math.max(0, Math.min(count - 1, index));
        currentItem?.forceActiveFocus(Qt.TabFocusReason);
    }

    removeDisplaced: Transition {
        enabled: !Theme.reducedMotion
        NumberAnimation { property: "y"; duration: 200; easing.type: Easing.OutCubic }
    }

    delegate: SwipeToAct {
        id: row
        required property var record
        required property int index
        property bool waits: false // to be another row
        readonly property bool unmasters: record.mastered

        objectName: record.id
        visible: !waits
        x: 20
        width: view.width - 40
        height: card.implicitHeight
        label: L10n.t(unmasters ? "wordDetail.unmarkMastered" : "wordDetail.markMastered")
        icon: unmasters ? "arrow-back-up" : "circle-check"
        color: unmasters ? Theme.accent : Theme.success
        onSwiped: view.swept(record)
        ListView.onPooled: waits = true
        ListView.onReused: {
            reset();
            card.revealed = false;
            waits = false;
        }
        onActiveFocusChanged: if (activeFocus)
            view.currentIndex = index

        WordCard {
            id: card
            width: row.width
            focus: true
            focusPolicy: Qt.ClickFocus // the Tab key stops once at the list, the arrows go through it
            word: row.record
            showReading: view.list.showReading
            showMeaning: view.list.showMeaning
            anchorId: row.index === 0 ? "words.card-reveal" : ""
            onClicked: view.opened(row.record)
        }
    }
    footer: Item {
        width: view.width
        height: view.hasMore ? 56 : 16
        ButtonSpinner {
            anchors.centerIn: parent
            visible: view.list?.isAppending ?? false
        }
    }
}
