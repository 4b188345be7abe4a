import QtQuick
import Tamiro.Core

// A page to fill in. It tells what it holds from what is kept already, so that a change made while it is being saved
// remains one:
//
//     const sent = form.content;
//     notifier.save(values).then(editor, () => {
//         form.kept = sent;
//         if (!form.changed)
//             closed();
//     });
PageColumn {
    property string content // all that the user can change, with what an input method still composes
    property string kept
    readonly property bool changed: content !== kept

    function textOf(input) { return input.text + input.preeditText }
}
