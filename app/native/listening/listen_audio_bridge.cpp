#include "app/native/listening/listen_audio_bridge.h"

#include "platform/async/ended.h"

static const QString product = u"Tamiro"_s;

static MediaItem itemOf(const ListenMedia &media)
{
    return {.id = u"tamiro-listen"_s,
            .title = media.title.isEmpty() ? product : media.title,
            .album = u"%1 · %2 / %3"_s.arg(product).arg(media.position).arg(media.total),
            .artist = media.meaning.isEmpty() ? product : media.meaning};
}

static MediaPlayback playbackOf(const ListenMedia &media)
{
    using enum MediaAction;
    return {.controls = {Previous, media.playing ? Pause : Play, Next, Stop},
            .actions = {Play, Pause, PlayPause, Stop, Next, Previous},
            .playing = media.playing,
            .processing = MediaPlayback::Ready};
}

Task<> ListenAudioBridge::updateMedia(ListenMedia media)
{
    if (!m_started)
        m_started = m_controls->start([weak = weak_from_this()](MediaAction action) {
            if (const auto self = std::static_pointer_cast<ListenAudioBridge>(weak.lock()))
                self->press(action);
        });
    const Task<> started = *m_started;
    co_await ended(started);
    if (started.failure())
        m_started.reset();
    if (started.failure() || m_session.expired())
        co_return;
    m_shown = playbackOf(media);
    m_controls->show(itemOf(media));
    m_controls->show(*m_shown);
}

void ListenAudioBridge::detach()
{
    m_session.reset();
    if (!m_shown)
        return;
    m_shown->processing = MediaPlayback::Idle;
    m_controls->show(*m_shown);
    m_shown.reset();
}

void ListenAudioBridge::press(MediaAction action)
{
    const auto session = m_session.lock();
    if (!session)
        return;
    switch (action) {
    case MediaAction::Previous:
        return session->skipPrevious();
    case MediaAction::Play:
        return session->play();
    case MediaAction::Pause:
        return session->pause().detach();
    case MediaAction::PlayPause:
        return session->toggle();
    case MediaAction::Next:
        return session->skipNext();
    case MediaAction::Stop:
        return session->stopSession().detach();
    }
}

constinit const Provider<std::shared_ptr<MediaControls>> mediaControlsProvider{
    [](Ref) { return systemMediaControls(); }};

constinit const Provider<std::shared_ptr<ListenAudioBridge>> listenAudioBridgeProvider{
    [](Ref ref) { return std::make_shared<ListenAudioBridge>(ref.watch(mediaControlsProvider)); }};
