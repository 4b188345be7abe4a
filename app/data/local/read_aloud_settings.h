#pragma once
#include "app/data/local/setting.h"
#include "app/domain/speech/tts_voice.h"

#include <QMap>

// Whether speech is heard while the device is silenced.
enum class ReadAloudMode { ignoreSilentSwitch, followSilentSwitch };
template <>
inline constexpr std::array storedNames<ReadAloudMode>{"ignore_silent_switch", "follow_silent_switch"};

class ReadAloudModeController : public Setting<ReadAloudMode>
{
    Q_OBJECT
public:
    ReadAloudModeController() : Setting(u"settings_read_aloud_mode"_s, ReadAloudMode::ignoreSilentSwitch) {}
    Task<> setMode(ReadAloudMode mode);
};
extern const NotifierProvider<ReadAloudModeController> readAloudModeProvider;

// The system's voice that the user chose for a language, by its tag; without one the best is taken.
using TtsVoiceChoices = QMap<QString, TtsVoice>;

class TtsVoiceChoiceController : public Notifier<TtsVoiceChoices>
{
    Q_OBJECT
public:
    TtsVoiceChoices build() override;
    Task<> setVoice(QString language, std::optional<TtsVoice> voice);
};
extern const NotifierProvider<TtsVoiceChoiceController> ttsVoiceChoiceProvider;

// The language in which meanings are spoken: that of the interface.
extern const Provider<QString> meaningSpeechLangProvider;
