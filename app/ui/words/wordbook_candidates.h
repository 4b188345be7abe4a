#pragma once
#include "api/wordbook.h"
#include "platform/state/provider.h"

// The wordbooks to choose from: the user's own, and with `true` those they subscribe to as well.
extern const FutureProvider<WordbookListResponse, bool> wordbookCandidatesProvider;
