#include "app/ui/assistant/view_model/conversation_rows.h"

#include "platform/async/ended.h"

Task<ChatRows> ConversationRows::load(QString sessionKey)
{
    const auto unsaved = m_unsaved.constFind(sessionKey);
    if (unsaved != m_unsaved.cend()) {
        const ChatRows rows = *unsaved;
        if (!co_await save(sessionKey, rows))
            co_return rows;
    }
    co_return co_await m_store->load(sessionKey);
}

Task<bool> ConversationRows::save(QString sessionKey, ChatRows rows)
{
    auto due = std::exchange(m_unsaved, {});
    due.insert(sessionKey, std::move(rows));
    bool isSafe = false;
    for (const auto &[key, held] : due.asKeyValueRange()) {
        const auto saved = m_store->save(key, held);
        co_await ended(saved);
        if (saved.failure())
            m_unsaved.insert(key, held);
        else
            m_unsaved.remove(key);
        if (key == sessionKey)
            isSafe = !saved.failure();
    }
    co_return isSafe;
}
