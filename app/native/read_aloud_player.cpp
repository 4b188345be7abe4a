#include "app/native/read_aloud_player.h"

#include "app/native/tts/tts_service.h"
#include "app/native/tts/wav_sink.h"

namespace {

Task<> unavailable(const char *why) { return Task<>::failed(std::make_exception_ptr(std::runtime_error(why))); }

class RoutingReadAloudPlayer : public ReadAloudPlayer
{
public:
    RoutingReadAloudPlayer(Ref ref, std::shared_ptr<WavSink> sink) : ref(std::move(ref)), m_sink(std::move(sink)) {}

    Task<> speak(QString text, QString language, VoiceSurface) override
    {
        return text.isEmpty() ? Task<>::ready() : ref.read(ttsServiceProvider)->speak(text, language);
    }
    Task<> speakUntilDone(QString text, QString language, VoiceSurface) override
    {
        return text.isEmpty() ? Task<>::ready() : ref.read(ttsServiceProvider)->speakUntilDone(text, language);
    }
    Task<> stop() override
    {
        co_await ref.read(ttsServiceProvider)->stop();
        co_await m_sink->stop();
    }
    Task<> preview(QString, int) override { return unavailable("voice pack not installed — nothing to preview"); }
    Task<> previewKorean(QString, QString) override
    {
        return unavailable("Korean pack not installed — nothing to preview");
    }

private:
    const Ref ref;
    const std::shared_ptr<WavSink> m_sink;
};

} // namespace

constinit const Provider<std::shared_ptr<ReadAloudPlayer>> readAloudPlayerProvider{
    [](Ref ref) -> std::shared_ptr<ReadAloudPlayer> {
        return std::make_shared<RoutingReadAloudPlayer>(ref, ref.watch(wavSinkProvider));
    }};
