import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Settings

// How a list of words is read aloud.
SettingsGroup {
    ListenSetting { id: listen }

    component NumberRow: PickerRow {
        id: row
        required property var numbers
        required property string keyPrefix
        property var nameOf: number => number.toString() // in the keys of the options
        property var labelOf: nameOf
        property var keep

        valueLabel: labelOf(currentValue)
        options: numbers.map(number => ({ value: number, label: labelOf(number), key: keyPrefix + nameOf(number) }))
        onChanged: number => Overlays.tellIfItFails(keep(number), L10n.t("settings.profile.saveFailed"))
    }
    component RepeatsRow: NumberRow {
        numbers: [1, 2, 3]
        labelOf: times => L10n.t("settings.listenRepeatsUnit", {n: times})
    }

    title: L10n.t("settings.listenSection")

    NumberRow {
        objectName: "listen-session-word-count"
        title: L10n.t("settings.listenSessionWordCount")
        numbers: [10, 15, 20, 30, 50]
        keyPrefix: "listen-session-"
        currentValue: listen.state.sessionWordCount
        keep: count => listen.notifier.setSessionWordCount(count)
    }
    RepeatsRow {
        objectName: "listen-word-repeats"
        title: L10n.t("settings.listenWordRepeats")
        keyPrefix: "listen-word-repeats-"
        currentValue: listen.state.wordRepeats
        keep: times => listen.notifier.setWordRepeats(times)
    }
    RepeatsRow {
        objectName: "listen-meaning-repeats"
        title: L10n.t("settings.listenMeaningRepeats")
        keyPrefix: "listen-meaning-repeats-"
        currentValue: listen.state.meaningRepeats
        keep: times => listen.notifier.setMeaningRepeats(times)
    }
    RepeatsRow {
        objectName: "listen-example-repeats"
        title: L10n.t("settings.listenExampleRepeats")
        keyPrefix: "listen-example-repeats-"
        currentValue: listen.state.exampleRepeats
        keep: times => listen.notifier.setExampleRepeats(times)
    }
    NumberRow {
        objectName: "listen-speech-rate"
        title: L10n.t("settings.listenSpeechRate")
        numbers: [0.35, 0.45, 0.55, 0.65]
        keyPrefix: "listen-rate-"
        labelOf: rate => rate.toFixed(2)
        currentValue: listen.state.speechRate
        keep: rate => listen.notifier.setSpeechRate(rate)
    }
    NumberRow {
        objectName: "listen-gap-seconds"
        title: L10n.t("settings.listenGapSeconds")
        numbers: [0.5, 1, 1.5, 2, 3]
        keyPrefix: "listen-gap-"
        nameOf: seconds => seconds.toFixed(1)
        labelOf: seconds => L10n.t("settings.listenGapUnit", {seconds: seconds.toFixed(1)})
        currentValue: listen.state.gapSeconds
        keep: seconds => listen.notifier.setGapSeconds(seconds)
    }
}
