import QtQuick
import Tamiro.Core

// Turns romaji into kana while it is typed: `RomajiInput { target: field; hiraganaOnly: true }`.
Connections {
    property bool hiraganaOnly: false // otherwise capital letters give katakana
    property bool replacing: false

    // Completes an "n" at the end that still waits for its next letter, when the text is taken.
    function flush() { replace(Kit.flushPendingKana(target.text, hiraganaOnly)) }

    // Only the part that differs, so that undoing goes back through it.
    function replace(text) {
        if (text === target.text)
            return;
        let start = 0;
        while (start < text.length && text[start] === target.text[start])
            ++start;
        replacing = true;
        target.remove(start, target.length);
        target.insert(start, text.slice(start));
        target.cursorPosition = target.length;
        replacing = false;
    }

    function onTextEdited() {
        // What can be redone was just undone: it would come back at once. An input method composes by itself.
        if (!replacing && !target.canRedo && !target.preeditText)
            replace(Kit.romajiToKana(target.text, hiraganaOnly));
    }
}
