import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// Marks a word that is forgotten again and again.
TamiroIcon {
    name: "alert-triangle"
    color: Theme.warning
    Accessible.role: Accessible.Graphic
    Accessible.name: L10n.t("wordDetail.leech")
}
