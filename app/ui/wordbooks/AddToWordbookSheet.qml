import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme
import Tamiro.Wordbooks

// Puts a word into the user's wordbooks and takes it out: `Component { id: sheet; AddToWordbookSheet { wordId: … } }`
// for Overlays.showTamiroBottomSheet.
FocusScope {
    id: sheet

    property string wordId
    readonly property var choice: wordbooks.state?.value

    implicitHeight: content.implicitHeight + actions.implicitHeight

    AddToWordbook { id: wordbooks; key: sheet.wordId }

    SheetContent {
        id: content
        focus: true
        width: parent.width
        height: parent.height - actions.height
        title: L10n.t("wordForm.selectWordbook")

        AsyncView {
            width: parent.width
            height: Math.max(implicitHeight, 180)
            value: wordbooks.state
            retry: () => wordbooks.invalidate()
            isEmpty: choice => choice.owned.length === 0
            skeleton: SkeletonList {
                count: 3
                itemHeight: 52
                horizontalPadding: 0
                verticalPadding: 0
            }
            empty: TamiroEmptyState {
                icon: "library"
                title: L10n.t("wordbooks.emptyOwned")
                message: L10n.t("wordbooks.emptyOwnedHint")
            }
            Column {
                objectName: "add-to-wordbook-list"
                spacing: 8

                Repeater {
                    model: sheet.choice?.owned.length
                    PickerSheetRow {
                        id: row
                        required property int index
                        readonly property var wordbook: sheet.choice.owned[index]
                        readonly property bool busy: sheet.choice.busyIds.includes(wordbook.id)

                        function toggle() {
                            const text = L10n.t(selected ? "wordbooks.wordRemoved" : "wordbooks.wordAdded");
                            wordbooks.notifier.toggle(wordbook.id).then(row, done => {
                                if (done)
                                    Overlays.showTamiroNotice(text);
                            });
                        }

                        objectName: "add-to-wordbook-item-" + wordbook.id
                        text: wordbook.name
                        multiSelect: true
                        selected: sheet.choice.memberOf.includes(wordbook.id)
                        enabled: !busy
                        onClicked: toggle()

                        ButtonSpinner {
                            visible: row.busy
                            color: Theme.mutedText
                        }
                    }
                }
            }
        }
    }
    CtaBar {
        id: actions
        anchors.bottom: parent.bottom
        width: parent.width
        primary: TamiroButton {
            objectName: "add-to-wordbook-close"
            text: L10n.t("common.confirm")
            onClicked: Overlays.close()
        }
    }
}
