#pragma once
#include "app/data/repositories/quiz_repository.h"
#include "platform/state/provider_watcher.h"

// How many cards wait to be studied.
class DueCards : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    DueCards() : ProviderWatcher(watching(quizDueCountProvider)) {}
};
