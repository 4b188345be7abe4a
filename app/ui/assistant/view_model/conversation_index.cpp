#include "app/ui/assistant/view_model/conversation_index.h"

#include "app/data/chat/chat_repository.h"
#include "app/data/chat/local_chat_session_store.h"
#include "l10n/texts.h"

using namespace Qt::StringLiterals;

Task<> ConversationIndex::ensure(QString sessionKey, ChatScope scope)
{
    if (co_await m_work.ref.read(chatSessionStoreProvider)->hasSession(sessionKey) || !m_work.goesOn())
        co_return;
    const QString title = co_await m_work.ref.read(chatRepositoryProvider)->titleForScope(scope);
    const bool isAdded = co_await add(sessionKey, scope, title);
    if (!isAdded && m_unnamed.remove(sessionKey) && title != textOf("assistant.sessionTitleUnavailable"))
        co_await name(sessionKey, title);
}

Task<> ConversationIndex::ensureNow(QString sessionKey, ChatScope scope)
{
    if (co_await add(sessionKey, scope, textOf("assistant.sessionTitleUnavailable")))
        m_unnamed.insert(sessionKey);
}

Task<> ConversationIndex::name(QString sessionKey, QString title)
{
    const auto store = m_work.ref.read(chatSessionStoreProvider);
    const bool isNamed =
        co_await store->reserveAutomaticTitle(sessionKey) && co_await store->completeAutomaticTitle(sessionKey, title);
    if (isNamed && m_work.goesOn())
        m_work.ref.notifier(chatSessionIndexRevisionProvider).bump();
}

// Conversations about the same thing are told apart by a number.
static QString distinctTitle(const QString &title, const ChatScope &scope, const QList<ChatSessionMeta> &index)
{
    const auto isTaken = [&index](const QString &wanted) {
        return std::ranges::any_of(index, [&](const ChatSessionMeta &other) { return other.title == wanted; });
    };
    const auto entity = sessionEntityIdFor(scope);
    const bool isAnother = std::ranges::any_of(index, [&](const ChatSessionMeta &other) {
        return other.scopeKind == kindOf(scope) && other.entityId == entity;
    });
    if (kindOf(scope) == ChatScopeKind::general || (!isAnother && !isTaken(title)))
        return title;
    int number = 1;
    while (isTaken(u"%1 (%2)"_s.arg(title).arg(number)))
        ++number;
    return u"%1 (%2)"_s.arg(title).arg(number);
}

Task<bool> ConversationIndex::add(QString sessionKey, ChatScope scope, QString title)
{
    const auto turn = co_await m_additions.next();
    if (!m_work.goesOn())
        co_return false;
    const auto store = m_work.ref.read(chatSessionStoreProvider);
    const QList<ChatSessionMeta> index = co_await store->sessionIndex();
    if (std::ranges::any_of(index, [&](const ChatSessionMeta &other) { return other.key == sessionKey; }))
        co_return false;
    co_await store->ensureSession(sessionKey, kindOf(scope), distinctTitle(title, scope, index),
                                  sessionEntityIdFor(scope));
    if (m_work.goesOn())
        m_work.ref.notifier(chatSessionIndexRevisionProvider).bump();
    co_return true;
}
