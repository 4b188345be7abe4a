import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Settings

// Which of the system's voices reads meanings.
PickerRow {
    MeaningVoiceSetting { id: voice }

    function labelOf(offered) {
        const label = offered.name + " · " + L10n.t(offered.quality);
        return offered.online ? label + " · " + L10n.t("settings.voiceOnline") : label;
    }

    objectName: "read-aloud-meaning-voice"
    title: L10n.t("settings.meaningVoice")
    currentValue: voice.state.chosen
    valueLabel: voice.state.name || L10n.t("settings.meaningVoiceAuto")
    description: L10n.t("settings.meaningVoiceHintAndroid")
    options: [{ value: null, label: L10n.t("settings.meaningVoiceAuto"), key: "meaning-voice-auto" }].concat(
        voice.state.offered.map(offered => ({
            value: offered.key, label: labelOf(offered), key: "meaning-voice-" + offered.key
        })))
    onChanged: key => voice.notifier.choose(key)
}
