import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing

// Leads from the deeper pages back to the first page of the basics.
TamiroButton {
    objectName: "basics-home-action"
    kind: TamiroButton.Ghost
    icon.name: "home"
    text: L10n.t("basics.title")
    onClicked: Navigator.go("/settings/basics")
}
