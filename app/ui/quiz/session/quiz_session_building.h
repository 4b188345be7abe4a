#pragma once
#include "app/ui/quiz/session/quiz_session_state.h"
#include "platform/state/ref.h"

// Today's session, of the words that the backend keeps for the day: they are chosen here when it has none yet. Once
// `ref` is out of date, nothing more is asked for, and the session is of no use.
Task<QuizSessionState> buildQuizSession(Ref ref);

// What turns a session with these cards into the present language. They may ask for words that one built now knows
// nothing of.
Task<std::function<void(QuizSessionState &)>> translationOf(QList<QuizCard> cards, Ref ref);
