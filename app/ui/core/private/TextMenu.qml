import QtQuick
import Tamiro.Core
import Tamiro.L10n

// What the right mouse button offers in a text field.
TamiroMenu {
    id: menu

    required property Item field

    title: L10n.t("common.edit")
    onClosed: field.forceActiveFocus(Qt.PopupFocusReason)

    TamiroMenuItem {
        text: L10n.t("common.cut")
        enabled: menu.field.selectedText && !menu.field.readOnly && !isSecret
        onTriggered: menu.field.cut()
    }
    TamiroMenuItem {
        text: L10n.t("common.copy")
        enabled: menu.field.selectedText && !isSecret
        onTriggered: menu.field.copy()
    }
    TamiroMenuItem {
        text: L10n.t("common.paste")
        enabled: menu.field.canPaste
        onTriggered: menu.field.paste()
    }
    TamiroMenuItem {
        text: L10n.t("common.selectAll")
        enabled: menu.field.length
        onTriggered: menu.field.selectAll()
    }

    readonly property bool isSecret: (field.echoMode ?? TextInput.Normal) !== TextInput.Normal
}
