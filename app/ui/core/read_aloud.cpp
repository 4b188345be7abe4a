#include "app/ui/core/read_aloud.h"
#include "app/native/read_aloud_player.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"
#include "platform/async/ended.h"
#include "platform/state/provider_watcher.h"

static Task<> speakOrTell(Task<> speaking, std::shared_ptr<Overlays> overlays)
{
    try {
        co_await speaking;
    } catch (...) {
        overlays->showTamiroNotice(textOf("common.readAloudFailed"), TamiroNoticeVariant::Warning);
    }
}

Reply ReadAloud::speak(const QString &text, const QString &language, Surface surface)
{
    m_container = providerContainerOf(parent());
    ProviderContainer &container = *m_container;
    const auto voice = surface == Word ? VoiceSurface::word : VoiceSurface::example;
    m_speaking = container.read(readAloudPlayerProvider)->speak(text, language, voice);
    return speakOrTell(m_speaking, container.read(overlaysProvider));
}

void ReadAloud::withdraw() const
{
    if (m_container && !m_container->isClosing() && !m_speaking.isDone()) // then nothing newer has been asked for
        ended(m_container->read(readAloudPlayerProvider)->stop()).detach();
}
