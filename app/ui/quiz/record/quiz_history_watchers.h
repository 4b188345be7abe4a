#pragma once
#include "app/ui/quiz/record/quiz_history.h"
#include "platform/state/provider_watcher.h"

// The providers of past study days, for QML. A day's key is its date, "2026-03-14".

class QuizHistoryDays : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    QuizHistoryDays() : ProviderWatcher(watching(quizHistoryProvider)) {}
};

class QuizHistoryDay : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    QuizHistoryDay() : ProviderWatcher(watching(quizHistoryDayProvider)) {}
};

class QuizHistoryExamples : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    QuizHistoryExamples() : ProviderWatcher(watching(quizHistoryExamplesProvider)) {}
};
