#include "app/data/chat/chat_repository.h"

#include "api/ai_context_client.h"
#include "app/data/repositories/word_repository.h"
#include "app/data/repositories/wordbook_repository.h"
#include "app/domain/chat/context_blocks.h"
#include "app/domain/chat/prompt_text.h"
#include "l10n/texts.h"
#include "platform/async/ended.h"

Task<ChatScope> ChatRepository::resolveScope(ChatScope scope)
{
    const auto *quiz = std::get_if<QuizScope>(scope.get());
    if (!quiz || quiz->hasBackendSession())
        co_return scope;
    if (quiz->sessionId == "practice"_L1) {
        if (!quiz->wordId)
            throw std::runtime_error("Practice word unavailable");
        co_return chatScope(WordChatScope{*quiz->wordId});
    }
    QuizScope resolved = *quiz;
    if (!resolved.date && resolved.summary)
        resolved.date = resolved.summary->date;
    if (!resolved.date)
        throw std::runtime_error("Quiz session unavailable");
    m_work.require();
    const AiQuizSessionDetail session = co_await m_sources.context->resolveAiQuizSessionOn(*resolved.date);
    resolved.sessionId = session.id;
    resolved.summary = quizSessionSummary(session.detail);
    co_return chatScope(resolved);
}

Task<QString> ChatRepository::scopeBlock(ChatScope scope)
{
    try {
        m_work.require();
        if (const auto *word = std::get_if<WordChatScope>(scope.get()))
            co_return co_await wordBlock(word->wordId);
        if (const auto *wordbook = std::get_if<WordbookScope>(scope.get()))
            co_return co_await wordbookBlock(wordbook->wordbookId);
        if (const auto *quiz = std::get_if<QuizScope>(scope.get()))
            co_return co_await quizBlock(*quiz);
        co_return co_await wordbookList();
    } catch (const std::exception &) {
        if (kindOf(scope) == ChatScopeKind::general)
            co_return QString();
        co_return u"SCOPE: context unavailable — ask the user to restate which word or wordbook they mean."_s;
    }
}

Task<QString> ChatRepository::wordbookList()
{
    const auto owned = m_sources.wordbooks->owned();
    const auto subscribed = m_sources.wordbooks->subscribed();
    co_await ended(owned, subscribed);
    const QList<WordbookResponse> own = owned.result().wordbooks;
    const QList<WordbookResponse> others = subscribed.result().wordbooks;
    for (const WordbookResponse &wordbook : own + others)
        makeKnown(wordbook.id);
    co_return wordbookListBlock(own, others);
}

Task<QString> ChatRepository::wordbookBlock(QString wordbookId)
{
    const auto wordbook = m_sources.wordbooks->get(wordbookId);
    const auto words = m_sources.wordbooks->words(wordbookId);
    const auto list = wordbookList();
    co_await ended(wordbook, words, list);
    const WordbookResponse found = wordbook.result();
    const QList<WordResponse> held = words.result().words;
    makeKnown(found.id);
    for (const WordResponse &word : held)
        makeKnown(word);
    co_return wordbookContextBlock(found.userId == m_work.userId(), held, found) + u"\n\n"_s + list.result();
}

Task<QString> ChatRepository::wordBlock(QString wordId)
{
    const auto word = m_sources.words->get(wordId);
    const auto wordbooks = m_sources.wordbooks->forWord(wordId);
    co_await ended(word, wordbooks);
    const WordResponse found = word.result();
    makeKnown(found);
    co_return wordContextBlock(found.userId == m_work.userId(),
                               wordbooks.failure() ? QList<WordbookResponse>() : wordbooks.result().wordbooks, found);
}

Task<QString> ChatRepository::quizBlock(QuizScope scope)
{
    std::optional<WordResponse> word;
    if (scope.wordId) {
        word = co_await m_sources.words->get(*scope.wordId);
        makeKnown(*word);
    }
    if (!scope.hasBackendSession())
        co_return quizContextBlock(scope, word);
    const AiQuizSessionDetail session = co_await m_sources.context->getAiQuizSession(scope.sessionId);
    makeKnown(session.id);
    co_return recordedQuizBlock(scope, word, session);
}

Task<QString> ChatRepository::titleForScope(ChatScope scope)
{
    try {
        co_return sanitizeForPrompt(co_await nameOfScope(scope), 60);
    } catch (const std::exception &) {
        co_return textOf("assistant.sessionTitleUnavailable");
    }
}

Task<QString> ChatRepository::nameOfScope(ChatScope scope)
{
    if (const auto *word = std::get_if<WordChatScope>(scope.get()))
        co_return (co_await m_sources.words->get(word->wordId)).term;
    if (const auto *wordbook = std::get_if<WordbookScope>(scope.get()))
        co_return (co_await m_sources.wordbooks->get(wordbook->wordbookId)).name;
    const auto *quiz = std::get_if<QuizScope>(scope.get());
    if (!quiz)
        co_return textOf("assistant.sessionTitleGeneral");
    if (quiz->summary && quiz->summary->date)
        co_return *quiz->summary->date;
    if (quiz->hasBackendSession()) {
        const AiQuizSessionDetail session = co_await m_sources.context->getAiQuizSession(quiz->sessionId);
        co_return isoDate(session.detail.studyDate.date());
    }
    if (!quiz->wordId)
        co_return textOf("assistant.sessionTitleQuizNone");
    const WordResponse word = co_await m_sources.words->get(*quiz->wordId);
    co_return textOf("assistant.sessionTitleQuiz", {{"term", word.term}});
}

Task<> ChatRepository::bindContext(QString sessionKey, ChatScope scope)
{
    m_work.require();
    AiContextRequest binding{.scope = nameOf(kindOf(scope)), .sessionKey = sessionKey};
    if (const auto *word = std::get_if<WordChatScope>(scope.get()))
        binding.wordId = word->wordId;
    else if (const auto *wordbook = std::get_if<WordbookScope>(scope.get()))
        binding.wordbookId = wordbook->wordbookId;
    else if (const auto *quiz = std::get_if<QuizScope>(scope.get()))
        binding.quizSessionId = quiz->sessionId;
    co_await m_sources.context->bindAiContext(binding);
}
