#include "app/domain/chat/chat_session.h"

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
