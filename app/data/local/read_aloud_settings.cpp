#include "app/data/local/read_aloud_settings.h"

#include "app/data/local/locale_controller.h"
#include "app/data/local/stores.h"

#include <QJsonDocument>

static const QString voicePrefix = u"settings_tts_voice_"_s;

constinit const NotifierProvider<ReadAloudModeController> readAloudModeProvider{};
constinit const NotifierProvider<TtsVoiceChoiceController> ttsVoiceChoiceProvider{};
constinit const Provider<QString> meaningSpeechLangProvider{
    [](Ref ref) { return ref.watch(localeProvider) == AppLanguage::en ? u"en-US"_s : u"ko-KR"_s; }};

Task<> ReadAloudModeController::setMode(ReadAloudMode mode) { return set(mode); }

TtsVoiceChoices TtsVoiceChoiceController::build()
{
    const auto store = ref.watch(preferenceStoreProvider);
    TtsVoiceChoices choices;
    for (const QString &key : store->keys()) {
        if (!key.startsWith(voicePrefix))
            continue;
        const QByteArray stored = store->read<QString>(key).value_or(QString()).toUtf8();
        if (const auto voice = TtsVoice::fromJson(QJsonDocument::fromJson(stored).object()))
            choices.insert(key.sliced(voicePrefix.size()), *voice);
    }
    return choices;
}

Task<> TtsVoiceChoiceController::setVoice(QString language, std::optional<TtsVoice> voice)
{
    const auto store = ref.read(preferenceStoreProvider);
    if (voice)
        co_await store->write(voicePrefix + language,
                              QString::fromUtf8(QJsonDocument(voice->toJson()).toJson(QJsonDocument::Compact)));
    else
        co_await store->remove(voicePrefix + language);
    TtsVoiceChoices choices = state();
    if (voice)
        choices.insert(language, *voice);
    else
        choices.remove(language);
    setState(choices);
}
