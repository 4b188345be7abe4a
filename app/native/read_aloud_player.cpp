#include "app/native/read_aloud_player.h"

#include "app/native/tts/korean_pack.h"
#include "app/native/tts/supertonic_engine.h"
#include "app/native/tts/tts_service.h"
#include "app/native/tts/voicevox_engine.h"
#include "app/native/tts/voicevox_pack.h"
#include "app/native/tts/wav_sink.h"
#include "platform/async/ended.h"

namespace {

bool isJapaneseLang(const QString &language) { return language.startsWith(QStringLiteral("ja"), Qt::CaseInsensitive); }
bool isKoreanLang(const QString &language) { return language.startsWith(QStringLiteral("ko"), Qt::CaseInsensitive); }

class RoutingReadAloudPlayer : public ReadAloudPlayer
{
public:
    explicit RoutingReadAloudPlayer(const Ref &ref)
        : ref(ref), m_system(ref.watch(ttsServiceProvider)), m_sink(ref.watch(wavSinkProvider))
    {}
    void dispose()
    {
        ref = {}; // it keeps the player, which is its value
        ended(stop()).detach();
    }

    Task<> speak(QString text, QString language, VoiceSurface surface) override
    {
        return say({text, language, surface, false});
    }
    Task<> speakUntilDone(QString text, QString language, VoiceSurface surface) override
    {
        return say({text, language, surface, true});
    }
    Task<> stop() override
    {
        ++m_newest;
        const auto speech = m_system->stop();
        const auto sound = m_sink->stop();
        co_await ended(speech, sound);
        speech.result();
        sound.result();
    }
    Task<> preview(QString text, int styleId) override
    {
        const qint64 request = ++m_newest;
        return unlessOvertaken(request, playPreview(request, text, styleId));
    }
    Task<> previewKorean(QString text, QString voiceId) override
    {
        const qint64 request = ++m_newest;
        return unlessOvertaken(request, playKoreanPreview(request, text, voiceId));
    }

private:
    struct Text
    {
        QString text;
        QString language;
        VoiceSurface surface;
        bool untilDone;
    };

    // At the program's end nothing is current any more.
    bool isCurrent(qint64 request) const { return request == m_newest && ref.mounted(); }

    Task<> say(Text text)
    {
        if (text.text.isEmpty())
            return Task<>::ready();
        const qint64 request = ++m_newest;
        return unlessOvertaken(request, route(request, std::move(text)));
    }

    // What a newer request has overtaken ends in silence, a failure of it, too.
    Task<> unlessOvertaken(qint64 request, Task<> speaking)
    {
        try {
            co_await speaking;
        } catch (...) {
            if (isCurrent(request))
                throw;
        }
    }

    Task<> route(qint64 request, Text text)
    {
        if (isKoreanLang(text.language) && co_await speaksKorean(request, text))
            co_return;
        const auto style =
            isJapaneseLang(text.language) ? ref.read(voiceSelectionProvider).styleFor(text.surface) : std::nullopt;
        if (style)
            co_await ref.notifier(voicevoxPackProvider).probed();
        if (!isCurrent(request))
            co_return;
        if (const auto engine = style ? ref.read(voicevoxEngineProvider) : nullptr)
            co_await play(request, co_await engine->synthesize(text.text, *style), text.untilDone);
        else
            co_await speakBySystem(request, text);
    }

    // False when the system's voice has to step in.
    Task<bool> speaksKorean(qint64 request, Text text)
    {
        const auto voice = ref.read(koreanVoiceProvider);
        if (!voice)
            co_return false;
        co_await ref.notifier(koreanPackProvider).probed();
        if (!isCurrent(request))
            co_return true;
        const auto engine = ref.read(supertonicEngineProvider);
        if (!engine)
            co_return false;
        try {
            co_await play(request, co_await engine->synthesize(text.text, *voice), text.untilDone);
        } catch (const std::exception &failure) {
            if (isCurrent(request)) {
                qWarning("korean voice failed, falling back to OS TTS: %s", failure.what());
                co_return false;
            }
        }
        co_return true;
    }

    Task<> playPreview(qint64 request, QString text, int styleId)
    {
        const auto engine = ref.read(voicevoxEngineProvider);
        if (!engine)
            throw std::runtime_error("voice pack not installed — nothing to preview");
        co_await play(request, co_await engine->synthesize(text, styleId), false);
    }

    Task<> playKoreanPreview(qint64 request, QString text, QString voiceId)
    {
        co_await ref.notifier(koreanPackProvider).probed();
        if (!isCurrent(request))
            co_return;
        const auto engine = ref.read(supertonicEngineProvider);
        if (!engine)
            throw std::runtime_error("Korean pack not installed — nothing to preview");
        co_await play(request, co_await engine->synthesize(text, voiceId), false);
    }

    // Each way of speaking silences the other first: two voices are never heard at once.
    Task<> play(qint64 request, QByteArray wav, bool untilDone)
    {
        if (!isCurrent(request))
            co_return;
        co_await ended(m_system->stop());
        if (!isCurrent(request))
            co_return;
        const bool followSilentSwitch = ref.read(readAloudModeProvider) == ReadAloudMode::followSilentSwitch;
        co_await (untilDone ? m_sink->playUntilDone(wav, followSilentSwitch) : m_sink->play(wav, followSilentSwitch));
    }

    Task<> speakBySystem(qint64 request, Text text)
    {
        co_await ended(m_sink->stop());
        if (!isCurrent(request))
            co_return;
        co_await (text.untilDone ? m_system->speakUntilDone(text.text, text.language)
                                 : m_system->speak(text.text, text.language));
    }

    Ref ref;
    const std::shared_ptr<TtsService> m_system;
    const std::shared_ptr<WavSink> m_sink;
    qint64 m_newest = 0;
};

} // namespace

constinit const Provider<std::shared_ptr<ReadAloudPlayer>> readAloudPlayerProvider{
    [](Ref ref) -> std::shared_ptr<ReadAloudPlayer> {
        const auto player = std::make_shared<RoutingReadAloudPlayer>(ref);
        ref.onDispose([player] { player->dispose(); });
        return player;
    }};
