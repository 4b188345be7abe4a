import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// It reports its text when the user submits or clears it, not while they type, and shows what its owner says was
// `searched` for. Arrow Down leads to the list below it.
Column {
    id: field

    property alias text: input.text
    property alias input: input
    property string hint
    property string key
    property string errorText
    property var searched // what the list shows was found by; undefined while there is none
    property string followed
    property string known // to the owner, of what the user has typed

    signal submitted(string text)
    onSubmitted: text => known = text.trim()

    onSearchedChanged: {
        if (searched === undefined || searched === followed)
            return;
        if (input.displayText.trim() === known) // nothing that the user has typed since, or is composing
            text = searched;
        followed = known = searched;
    }

    function clear() {
        if (clearButton.activeFocus)
            input.forceActiveFocus(Qt.OtherFocusReason); // the button goes
        input.clear();
        submitted("");
    }

    spacing: 4

    NearestScroller {
        id: results
        scope: null // wherever they are
    }
    TamiroInput {
        id: input
        objectName: field.key
        width: parent.width
        kind: TamiroInput.Filled
        hint: field.hint
        prefixIcon: "search"
        invalid: field.errorText
        inputMethodHints: Qt.ImhNoPredictiveText
        EnterKey.type: Qt.EnterKeySearch
        onAccepted: field.submitted(text)
        Keys.onDownPressed: event => event.accepted = results.enter()
        Keys.onEscapePressed: event => {
            event.accepted = length > 0; // or it leads back
            if (event.accepted)
                field.clear();
        }

        suffix: TamiroButton {
            id: clearButton
            objectName: "search-clear"
            visible: input.length
            kind: TamiroButton.GhostCompact
            focusPolicy: Qt.TabFocus // a click leaves the keyboard in the field
            ink: Theme.mutedText
            icon.name: "x"
            text: L10n.t("common.clear")
            onClicked: field.clear()
        }
    }
    TamiroText {
        width: parent.width
        visible: text
        text: field.errorText
        style: Theme.labelLarge
        color: Theme.errorText
        wrapMode: Text.Wrap
        maximumLineCount: 2
        News { message: field.errorText }
    }
}
