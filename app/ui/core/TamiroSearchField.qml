import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// It reports its text when the user submits it, not while they type. Its owner empties it when asked to.
Column {
    id: field

    property alias text: input.text
    property alias input: input
    property string hint
    property string key
    property string errorText

    signal submitted(string text)
    signal clear

    spacing: 4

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

        suffix: TamiroButton {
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
