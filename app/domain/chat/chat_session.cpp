#include "app/domain/chat/chat_session.h"

using namespace Qt::StringLiterals;

ChatScope scopeForSessionMeta(const ChatSessionMeta &session)
{
    const QString entityId = session.entityId.value_or(QString());
    switch (session.scopeKind) {
    case ChatScopeKind::general:
        break;
    case ChatScopeKind::word:
        return chatScope(WordChatScope{entityId});
    case ChatScopeKind::wordbook:
        return chatScope(WordbookScope{entityId});
    case ChatScopeKind::quiz:
        if (session.key.startsWith(u"quiz-session:"))
            return chatScope(QuizScope{.sessionId = entityId});
        return chatScope(QuizScope{.wordId = session.entityId});
    }
    return generalScope();
}

Task<std::optional<ChatSessionMeta>> ChatSessionStore::lastConversation()
{
    std::optional<ChatSessionMeta> last;
    std::optional<DateTime> lastTime;
    const QList<ChatSessionMeta> sessions = co_await sessionIndex();
    for (const ChatSessionMeta &session : sessions) {
        if (session.scopeKind != ChatScopeKind::general && session.entityId.value_or(QString()).isEmpty())
            continue;
        const ChatRows rows = co_await load(session.key);
        for (const ChatRow &row : rows) {
            if (row->role != ChatRole::user || row->content.isEmpty())
                continue;
            if (!lastTime || lastTime->isBefore(row->createdAt)) {
                lastTime = row->createdAt;
                last = session;
            }
        }
    }
    co_return last;
}
