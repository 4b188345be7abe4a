import QtQuick
import Tamiro.Core
import Tamiro.L10n

TamiroButton {
    kind: TamiroButton.Ghost
    icon.name: "refresh"
    text: L10n.t("common.refresh")
}
