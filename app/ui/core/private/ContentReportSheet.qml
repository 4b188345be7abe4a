import QtQuick
import Tamiro.Core
import Tamiro.L10n

// What is wrong with a piece of content: `showContentReportSheet` in C++. It closes with true when the report was sent.
NoteSheet {
    id: sheet

    property var reasons: []
    property var sender

    function send(note) {
        if (choice === undefined)
            return warn(L10n.t("dataError.emptyDetail"));
        if (!note)
            return warn(L10n.t("dataError.emptyNote"));
        sending = true;
        sender.send(choice, note).then(sheet, () => Overlays.close(true), () => sending = false);
    }

    choiceLabel: L10n.t("dataError.detailLabel")
    choices: reasons.map((label, index) => ({ value: index, label: label }))
    choice: reasons.length === 1 ? 0 : undefined
    choiceKey: keyPrefix + "-detail"
    hint: L10n.t("dataError.placeholder")
    maximumLength: 1000
    maximumLines: 4
    submitLabel: L10n.t("dataError.submit")
    onSubmitted: note => send(note)
}
