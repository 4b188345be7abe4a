import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing

// Leads back from a page. Escape, Alt+Left and the mouse's back button press it, too.
TamiroButton {
    id: button

    kind: TamiroButton.Ghost
    icon.name: "chevron-left"
    icon.width: 22
    text: L10n.t("common.back")

    Connections {
        target: button.Navigator.page ? button.Navigator.router : null
        function onBackWished() {
            if (button.visible && button.enabled && target.takeWishBack(button.Navigator.page))
                button.clicked();
        }
    }
}
