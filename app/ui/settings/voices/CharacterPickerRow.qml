import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Settings

// Which character reads, or the system's voice.
PickerRow {
    valueLabel: L10n.t(Voices.characterLabel(currentValue))
    options: [{ value: null, label: L10n.t("settings.voiceOs"), key: "read-aloud-option-os" }].concat(
        Voices.characters.map(character => ({
            value: character.styleId, label: L10n.t(Voices.characterLabel(character.styleId)),
            key: "read-aloud-option-" + character.name
        })))
}
