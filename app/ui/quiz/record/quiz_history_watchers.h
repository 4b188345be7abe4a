#pragma once
#include "app/ui/quiz/record/quiz_history.h"
#include "platform/state/provider_watcher.h"

// The providers of past study days, for QML. A day's key is its date, "2026-03-14".

PROVIDER_WATCHER(QuizHistoryDays, quizHistoryProvider);
PROVIDER_WATCHER(QuizHistoryDay, quizHistoryDayProvider);
PROVIDER_WATCHER(QuizHistoryExamples, quizHistoryExamplesProvider);
