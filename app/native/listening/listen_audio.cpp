#include "app/native/listening/listen_audio.h"

#include "app/native/tts/tts_service.h"
#include "app/native/tts/wav_sink.h"

Task<> ListenAudioSession::begin(std::shared_ptr<ListenPlayback> session)
{
    const auto before = m_session.lock();
    if (before && before != session)
        m_quiet = before->pause();
    m_session = session;
    setActive(true);
    return m_quiet;
}

void ListenAudioSession::end(Task<> quiet)
{
    m_quiet = std::move(quiet);
    m_session.reset();
    setActive(false);
}

void ListenAudioSession::giveWay()
{
    if (const auto session = m_session.lock())
        session->giveWay();
}

void ListenAudioSession::setActive(bool active)
{
    if (std::exchange(m_active, active) == active)
        return;
    m_tts->setListenSession(active);
    m_sink->setListenSession(active);
    m_watching = active ? m_interruptions([this] {
        if (const auto session = m_session.lock())
            session->pause().detach();
    })
                        : nullptr;
}

constinit const Provider<AudioInterruptions> audioInterruptionsProvider{
    [](Ref) -> AudioInterruptions { return &watchAudioInterruptions; }};

constinit const Provider<std::shared_ptr<ListenAudioSession>> listenAudioSessionProvider{[](Ref ref) {
    return std::make_shared<ListenAudioSession>(ref.watch(ttsServiceProvider), ref.watch(wavSinkProvider),
                                                ref.watch(audioInterruptionsProvider));
}};
