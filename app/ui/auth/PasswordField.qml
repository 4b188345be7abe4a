import QtQuick
import Tamiro.Core
import Tamiro.L10n

FormTextField {
    width: parent.width
    label: L10n.t("auth.password")
    obscure: true
    revealToggle: true
}
