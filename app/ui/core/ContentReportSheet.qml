import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// What is wrong with a piece of content: `showContentReportSheet` in C++. It closes with true when the report was sent.
FocusScope {
    id: sheet

    property alias title: content.title
    property alias description: content.description
    property var reasons: []
    property string keyPrefix
    property string initialNote
    property var sender

    property int reason: reasons.length === 1 ? 0 : -1
    property bool sending: false

    implicitHeight: content.implicitHeight + bar.implicitHeight

    function send() {
        Qt.inputMethod.commit(); // the syllable that is still being typed belongs to the note
        const text = note.text.trim();
        if (reason < 0)
            return warn(L10n.t("dataError.emptyDetail"));
        if (!text)
            return warn(L10n.t("dataError.emptyNote"));
        if (sending)
            return;
        sending = true;
        sender.send(reason, text).then(sheet, problem => {
            sending = false;
            if (problem)
                warn(problem);
            else
                Overlays.close(true);
        });
    }
    function warn(text) { Overlays.showTamiroNotice(text, TamiroNoticeVariant.Warning) }

    SheetContent {
        id: content
        focus: true
        width: parent.width
        height: parent.height - bar.height
        spacing: 10

        SectionOverline { text: L10n.t("dataError.detailLabel") }
        OptionChips {
            objectName: sheet.keyPrefix + "-detail"
            width: parent.width
            enabled: !sheet.sending
            value: sheet.reason
            options: sheet.reasons.map((label, index) => ({ value: index, label: label }))
            onChanged: value => sheet.reason = value
        }
        Item { width: 1; height: 4 }
        TamiroTextArea {
            id: note
            width: parent.width
            edit.objectName: sheet.keyPrefix + "-input"
            edit.focus: true
            minimumLines: 3
            maximumLines: 4
            maximumLength: 1000
            enabled: !sheet.sending
            hint: L10n.t("dataError.placeholder")
            Component.onCompleted: {
                text = sheet.initialNote;
                edit.cursorPosition = edit.length;
            }
        }
    }
    CtaBar {
        id: bar
        anchors.bottom: parent.bottom
        width: parent.width
        primary: TamiroButton {
            objectName: sheet.keyPrefix + "-send"
            text: L10n.t("dataError.submit")
            enabled: !sheet.sending || loading
            loading: sheet.sending
            onClicked: sheet.send()
        }
        secondary: TamiroButton {
            objectName: sheet.keyPrefix + "-cancel"
            kind: TamiroButton.Outline
            text: L10n.t("common.cancel")
            enabled: !sheet.sending
            onClicked: Overlays.close(false)
        }
    }
}
