import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Wordbooks

// What a copied wordbook is to be called: closes with {name, description}.
FocusScope {
    id: sheet

    property string name
    property string description
    readonly property UnsavedChanges unsaved: UnsavedChanges {
        dirty: nameField.text !== Kit.oneLine(sheet.name) || descriptionField.text !== Kit.oneLine(sheet.description)
    }
    readonly property bool canSubmit: (nameField.text + nameField.input.preeditText).trim() !== ""

    implicitHeight: content.implicitHeight + actions.implicitHeight

    function submit() {
        Qt.inputMethod.commit(); // the syllable that is still being typed belongs to its field
        if (canSubmit)
            Overlays.close({ name: nameField.text.trim(), description: descriptionField.text.trim() });
    }

    SheetContent {
        id: content
        focus: true
        width: parent.width
        height: parent.height - actions.height
        spacing: 20
        title: L10n.t("wordbooks.copyToMine")

        FormTextField {
            id: nameField
            width: parent.width
            label: L10n.t("wordbooks.name")
            hint: L10n.t("wordbooks.namePlaceholder")
            fieldKey: "import-copy-name-input"
            input.focus: true
            onSubmitted: sheet.submit()
            Component.onCompleted: text = sheet.name
        }
        FormTextField {
            id: descriptionField
            width: parent.width
            label: L10n.t("wordbooks.description")
            hint: L10n.t("wordbooks.descriptionPlaceholder")
            fieldKey: "import-copy-description-input"
            onSubmitted: sheet.submit()
            Component.onCompleted: text = sheet.description
        }
    }
    CtaBar {
        id: actions
        anchors.bottom: parent.bottom
        width: parent.width
        primary: TamiroButton {
            objectName: "import-copy-submit"
            text: L10n.t("common.save")
            enabled: sheet.canSubmit
            onClicked: sheet.submit()
        }
        secondary: TamiroButton {
            objectName: "import-copy-cancel-button"
            kind: TamiroButton.Outline
            text: L10n.t("common.cancel")
            onClicked: Overlays.close()
        }
    }
}
