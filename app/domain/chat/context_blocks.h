#pragma once
#include "api/ai_context.h"
#include "api/wordbook.h"
#include "app/domain/chat/chat_scope.h"

// What a model is told of that which the learner has before them. The short references in these texts must be known to
// whoever resolves them.

QString wordbookListBlock(const QList<WordbookResponse> &owned, const QList<WordbookResponse> &subscribed);
QString wordbookContextBlock(bool owned, const QList<WordResponse> &words, const WordbookResponse &wordbook);
QString wordContextBlock(bool owned, const QList<WordbookResponse> &wordbooks, const WordResponse &word);

// The card of the scope; without a word the whole session, with instructions for reporting on it or without.
QString quizContextBlock(const QuizScope &scope, const std::optional<WordResponse> &word,
                         bool reportInstructions = true);
// A quiz that the backend has: the card on the screen, if there is one, and what was answered.
QString recordedQuizBlock(const QuizScope &scope, const std::optional<WordResponse> &word,
                          const AiQuizSessionDetail &session);
// For a search of the web, which knows of no scope; empty while telling the card would give its answer away.
QString quizWebSearchCardBlock(const QuizScope &scope);
