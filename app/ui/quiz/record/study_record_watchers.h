#pragma once
#include "app/ui/quiz/record/achievements_view_model.h"
#include "app/ui/quiz/record/quiz_stats_view_model.h"
#include "platform/state/provider_watcher.h"

// The providers of what has been studied, for QML.

class QuizStats : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    QuizStats() : ProviderWatcher(watching(quizStatsViewModelProvider)) {}
};

class Achievements : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    Achievements() : ProviderWatcher(watching(achievementsViewModelProvider)) {}
};
