#pragma once
#include "app/data/repositories/quiz_repository.h"
#include "platform/state/provider_watcher.h"

// How many cards wait to be studied.
PROVIDER_WATCHER(DueCards, quizDueCountProvider);
