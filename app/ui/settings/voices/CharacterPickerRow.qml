import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Settings

// Which character reads, or the system's voice.
PickerRow {
    valueLabel: Voices.characterName(currentValue, L10n.language)
    options: [{ value: null, label: L10n.t("settings.voiceOs"), key: "read-aloud-option-os" }].concat(
        Voices.characters.map(character => ({
            value: character.styleId, label: Voices.characterName(character.styleId, L10n.language),
            key: "read-aloud-option-" + character.name
        })))
}
