import QtQuick

// Where a text was filled in before the keyboard came, what is typed goes on from its end:
// `CaretBehindText { target: field }`.
Connections {
    property bool isFilledIn: true

    function onTextChanged() { isFilledIn = !target.activeFocus }
    function onActiveFocusChanged() {
        if (!target.activeFocus)
            return;
        const isPlaced = target.cursorPosition > 0 || target.selectedText || target.focusReason === Qt.MouseFocusReason;
        if (isFilledIn && !isPlaced)
            target.cursorPosition = target.length;
        isFilledIn = false;
    }
}
