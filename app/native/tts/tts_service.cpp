#include "app/native/tts/tts_service.h"

#include "platform/desktop/system_speech.h"

namespace {

constexpr double usualRate = 0.45;

class SystemTtsService : public TtsService
{
public:
    Task<> speak(QString text, QString language) override
    {
        return text.isEmpty() ? Task<>::ready() : m_speech.speak(text, language);
    }
    Task<> speakUntilDone(QString text, QString language) override { return speak(text, language); }
    Task<> stop() override { return Task<>::ready(); }

    void setSpeechRate(double rate) override { m_rate = std::clamp(rate, 0.1, 1.0); }
    void setListenSession(bool running) override
    {
        if (!running)
            m_rate = usualRate;
    }
    void setMode(ReadAloudMode) override {} // a computer has no silent switch
    void setVoiceChoices(TtsVoiceChoices choices) override { m_choices = std::move(choices); }
    Task<QList<TtsVoice>> voices() override { return Task<QList<TtsVoice>>::ready(); }

private:
    SystemSpeech m_speech;
    double m_rate = usualRate;
    TtsVoiceChoices m_choices;
};

Task<QList<TtsVoice>> meaningVoiceOptions(Ref ref)
{
    const auto service = ref.watch(ttsServiceProvider);
    const QString language = ref.watch(meaningSpeechLangProvider);
    co_return selectableVoices(co_await service->voices(), language);
}

} // namespace

constinit const Provider<std::shared_ptr<TtsService>> ttsServiceProvider{[](Ref ref) -> std::shared_ptr<TtsService> {
    const auto service = std::make_shared<SystemTtsService>();
    service->setMode(ref.read(readAloudModeProvider));
    service->setVoiceChoices(ref.read(ttsVoiceChoiceProvider));
    ref.listen(readAloudModeProvider, [service](const auto &, const auto &mode) { service->setMode(mode); });
    ref.listen(ttsVoiceChoiceProvider,
               [service](const auto &, const auto &choices) { service->setVoiceChoices(choices); });
    return service;
}};
constinit const FutureProvider<QList<TtsVoice>> meaningVoiceOptionsProvider{&meaningVoiceOptions, Life::Watched};
constinit const Provider<bool> silentSwitchPolicySupportedProvider{[](Ref) { return false; }};
