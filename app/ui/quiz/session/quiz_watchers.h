#pragma once
#include "app/data/repositories/study_repository.h"
#include "app/ui/quiz/session/quiz_session_view_model.h"
#include "platform/state/provider_watcher.h"

// The providers of study, for QML.

// `session.state.value.current`, `session.notifier.selectWordRating(Study.Good)`
PROVIDER_WATCHER(QuizSession, quizSessionViewModelProvider);

PROVIDER_WATCHER(QuizStreak, quizStreakProvider);
