#include "app/native/tts/wav_sink.h"

namespace {

class AudioPlayerWavSink : public WavSink
{
public:
    Task<> play(QByteArray, bool) override
    {
        return Task<>::failed(std::make_exception_ptr(std::runtime_error("there is no sound yet")));
    }
    Task<> playUntilDone(QByteArray wav, bool followSilentSwitch) override { return play(wav, followSilentSwitch); }
    Task<> stop() override { return Task<>::ready(); }
    void setListenSession(bool) override {}
};

} // namespace

constinit const Provider<std::shared_ptr<WavSink>> wavSinkProvider{
    [](Ref) -> std::shared_ptr<WavSink> { return std::make_shared<AudioPlayerWavSink>(); }};
