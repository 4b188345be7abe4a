import Tamiro.Core
import Tamiro.L10n

// Asks whether captures may be sent to a model.
ConfirmDialog {
    confirmLabel: L10n.t("gameOcr.aiConfirmAction")
    icon: "sparkles"
}
