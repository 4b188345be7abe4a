import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme
import Tamiro.Words

// Puts a word into the user's wordbooks and takes it out: `Component { id: sheet; AddToWordbookSheet { wordId: … } }`
// for Overlays.showTamiroBottomSheet.
FocusScope {
    id: sheet

    property string wordId
    readonly property var choice: wordbooks.state?.value

    implicitHeight: heading.implicitHeight - 24 + Math.max(180, body.implicitHeight) + actions.implicitHeight

    function toggle(wordbookId) {
        const text = L10n.t(choice.memberOf.includes(wordbookId) ? "wordbooks.wordRemoved" : "wordbooks.wordAdded");
        wordbooks.notifier.toggle(wordbookId).then(sheet, done => {
            if (done)
                Overlays.showTamiroNotice(text);
        });
    }

    function create() {
        Overlays.showDialog(newWordbook).then(sheet, id => {
            if (!id)
                return;
            toggle(id);
            done.forceActiveFocus(Qt.OtherFocusReason); // Enter pressed twice would take the word out again
        });
    }

    AddToWordbook { id: wordbooks; key: sheet.wordId }
    Component { id: newWordbook; NewWordbookDialog {} }

    SheetContent {
        id: heading
        width: parent.width
        height: implicitHeight
        title: L10n.t("wordForm.selectWordbook")
    }
    AsyncView {
        id: body
        anchors { top: heading.bottom; topMargin: -24; bottom: actions.top; left: parent.left; right: parent.right }
        focus: true
        value: wordbooks.state
        retry: () => wordbooks.invalidate()
        isEmpty: choice => choice.owned.length === 0
        skeleton: SkeletonList {
            count: 3
            itemHeight: 52
            verticalPadding: 0
        }
        empty: NoWordbooks {
            create: sheet.create
            bottomPadding: 24
        }
        SheetList {
            id: list
            objectName: "add-to-wordbook-list"
            label: heading.title
            records: sheet.choice?.owned

            delegate: PickerSheetRow {
                id: row
                required property var record
                required property int index
                readonly property bool busy: sheet.choice.busyIds.includes(record.id)

                objectName: "add-to-wordbook-item-" + record.id
                width: list.rowWidth
                focusPolicy: Qt.ClickFocus
                text: record.name
                multiSelect: true
                selected: sheet.choice.memberOf.includes(record.id)
                enabled: !busy
                onClicked: sheet.toggle(record.id)
                onActiveFocusChanged: if (activeFocus)
                    list.currentIndex = index

                ButtonSpinner {
                    visible: row.busy
                    color: Theme.mutedText
                }
            }
        }
    }
    CtaBar {
        id: actions
        anchors.bottom: parent.bottom
        width: parent.width
        primary: TamiroButton {
            id: done
            objectName: "add-to-wordbook-close"
            text: L10n.t("common.confirm")
            onClicked: Overlays.close()
        }
    }
}
