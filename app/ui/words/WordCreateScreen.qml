import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing
import Tamiro.Words

// Makes a word of a dictionary entry, and the next one after it where the user wants to go on.
FocusScope {
    id: screen

    property string searchText // is searched at once
    property bool staysForNext: false

    function leave() { unsaved.leave(() => Navigator.pop()) }
    function add(thenNext) {
        staysForNext = thenNext;
        form.item.submit();
    }
    function finish(result) {
        if (result.wordbookFailed)
            Overlays.showTamiroNotice(L10n.t("words.wordAddedWordbookFailed"), TamiroNoticeVariant.Warning);
        else
            Overlays.showTamiroNotice(L10n.t(staysForNext ? "words.wordAddedContinue" : "words.wordAdded"));
        if (!staysForNext)
            return Navigator.pop();
        searchText = "";
        unsaved.dirty = false;
        form.active = false; // a new one begins empty
        form.active = true;
        form.forceActiveFocus();
    }
    function explain(failure) {
        const isDuplicate = creation.notifier.isDuplicate(failure);
        Overlays.showTamiroNotice(L10n.t(isDuplicate ? "words.duplicateWord" : "words.createFailed"),
                                  TamiroNoticeVariant.Warning);
        if (isDuplicate && !form.item.typed) // there is nothing to lose
            Navigator.pop();
    }

    focus: true

    WordCreation { id: creation }
    UnsavedChanges { id: unsaved }

    TamiroHeader {
        id: header
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(parent.width, 720)
        title: L10n.t("words.addWord")
        back: () => screen.leave()
    }
    Loader {
        id: form
        anchors { top: header.bottom; bottom: parent.bottom; left: parent.left; right: parent.right }
        focus: true
        sourceComponent: WordForm {
            focus: true
            label: header.title
            initialSearchText: screen.searchText
            submitting: creation.state.loading
            showDictionarySearch: true
            showWordbookPicker: true
            allowNoLevel: true
            onEdited: unsaved.dirty = true
            onSubmitted: (values, wordbookIds) =>
                creation.notifier.submit(values, wordbookIds).then(screen, screen.finish, screen.explain)

            bar: CtaBar {
                primary: TamiroButton {
                    objectName: "word-form-submit"
                    text: L10n.t("words.addWord")
                    enabled: form.item.canSubmit
                    loading: creation.state.loading && !screen.staysForNext
                    TourAnchor.name: "word-form.submit"
                    onClicked: screen.add(false)
                }
                secondary: TamiroButton {
                    objectName: "word-create-add-continue"
                    kind: TamiroButton.Outline
                    text: L10n.t("words.addWordContinuous")
                    enabled: form.item.canSubmit
                    loading: creation.state.loading && screen.staysForNext
                    TourAnchor.name: "word-form.submit-continue"
                    onClicked: screen.add(true)
                }
            }
        }
    }
}
