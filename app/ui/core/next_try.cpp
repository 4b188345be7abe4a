#include "app/ui/core/next_try.h"

#include "app/data/services/http_factory.h"
#include "platform/state/provider_watcher.h"

void NextTry::componentComplete()
{
    m_pauses = std::make_unique<LongerPauses>(std::chrono::milliseconds(m_firstPause));
    connect(m_pauses.get(), &QTimer::timeout, this, [this] {
        m_heedsReplies = true;
        Q_EMIT due();
    });
    connect(this, &NextTry::changed, this, &NextTry::follow);
    follow();
}

void NextTry::follow()
{
    if (!m_wanted) {
        m_pauses->reset();
        m_replies.reset();
        m_heedsReplies = true;
    } else if (m_running) {
        m_pauses->stop();
    } else {
        m_pauses->begin();
        if (!m_replies)
            m_replies = providerContainerOf(this)->listen(backendRepliesProvider, [this](int, int) { heedReply(); });
    }
}

void NextTry::heedReply()
{
    if (!m_running && std::exchange(m_heedsReplies, false))
        Q_EMIT due();
}
