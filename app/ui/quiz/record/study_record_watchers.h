#pragma once
#include "app/ui/quiz/record/achievements_view_model.h"
#include "app/ui/quiz/record/quiz_stats_view_model.h"
#include "platform/state/provider_watcher.h"

// The providers of what has been studied, for QML.

PROVIDER_WATCHER(QuizStats, quizStatsViewModelProvider);
PROVIDER_WATCHER(Achievements, achievementsViewModelProvider);
