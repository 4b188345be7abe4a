#include "app/domain/chat/chat_scope.h"

bool QuizScope::hasBackendSession() const
{
    return !sessionId.isEmpty() && sessionId != "quiz"_L1 && sessionId != "practice"_L1;
}

const ChatScope &generalScope()
{
    static const ChatScope scope = chatScope(GeneralScope{});
    return scope;
}

ChatScopeKind kindOf(const ChatScope &scope) { return ChatScopeKind(scope->index()); }

QString sessionKeyFor(const ChatScope &scope)
{
    if (const auto *word = std::get_if<WordChatScope>(scope.get()))
        return u"word:"_s + word->wordId;
    if (const auto *wordbook = std::get_if<WordbookScope>(scope.get()))
        return u"wordbook:"_s + wordbook->wordbookId;
    if (const auto *quiz = std::get_if<QuizScope>(scope.get())) {
        return quiz->hasBackendSession() ? u"quiz-session:"_s + quiz->sessionId
                                         : u"quiz:"_s + quiz->wordId.value_or(u"none"_s);
    }
    return u"general"_s;
}

QString newSessionKeyFor(const ChatScope &scope, const DateTime &now)
{
    return sessionKeyFor(scope) + u'#' + QString::number(now.microsecondsSinceEpoch());
}

std::optional<QString> sessionEntityIdFor(const ChatScope &scope)
{
    if (const auto *word = std::get_if<WordChatScope>(scope.get()))
        return word->wordId;
    if (const auto *wordbook = std::get_if<WordbookScope>(scope.get()))
        return wordbook->wordbookId;
    if (const auto *quiz = std::get_if<QuizScope>(scope.get()))
        return quiz->hasBackendSession() ? quiz->sessionId : quiz->wordId;
    return {};
}
