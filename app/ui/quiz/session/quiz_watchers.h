#pragma once
#include "app/data/repositories/study_repository.h"
#include "app/ui/quiz/session/quiz_session_view_model.h"
#include "platform/state/provider_watcher.h"

// The providers of study, for QML.

// `session.state.value.current`, `session.notifier.selectWordRating(Study.Good)`
class QuizSession : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    QuizSession() : ProviderWatcher(watching(quizSessionViewModelProvider)) {}
};

class QuizStreak : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    QuizStreak() : ProviderWatcher(watching(quizStreakProvider)) {}
};
