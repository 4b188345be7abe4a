#include "app/native/tts/wav_sink.h"

#include "platform/sound/sound_player.h"

namespace {

class AudioPlayerWavSink : public WavSink
{
public:
    explicit AudioPlayerWavSink(std::unique_ptr<SoundPlayer> player) : m_player(std::move(player)) {}

    Task<> play(QByteArray wav, bool followSilentSwitch, Completer<> begun) override
    {
        prepare(followSilentSwitch);
        return m_player->play(std::move(wav), std::move(begun));
    }
    Task<> stop() override { return m_player->stop(); }
    void setListenSession(bool running) override { m_listening = running; }

private:
    void prepare(bool followSilentSwitch)
    {
        const SoundContext wanted =
            m_listening ? SoundContext{.takesFocus = true} : SoundContext{.followsSilentSwitch = followSilentSwitch};
        if (m_context == wanted)
            return;
        m_context = wanted;
        m_player->setContext(wanted);
    }

    const std::unique_ptr<SoundPlayer> m_player;
    std::optional<SoundContext> m_context; // what the player was told last
    bool m_listening = false;
};

} // namespace

std::shared_ptr<WavSink> newWavSink(std::unique_ptr<SoundPlayer> player)
{
    return std::make_shared<AudioPlayerWavSink>(std::move(player));
}

constinit const Provider<std::shared_ptr<WavSink>> wavSinkProvider{
    [](Ref) { return newWavSink(std::make_unique<SystemSoundPlayer>()); }};
