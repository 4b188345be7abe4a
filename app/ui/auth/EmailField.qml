import QtQuick
import Tamiro.Core
import Tamiro.L10n

FormTextField {
    readonly property string address: text.trim()

    width: parent.width
    label: L10n.t("auth.email")
    hint: "name@example.com"
    inputMethodHints: Qt.ImhEmailCharactersOnly | Qt.ImhNoAutoUppercase | Qt.ImhNoPredictiveText
}
