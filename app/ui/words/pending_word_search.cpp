#include "app/ui/words/pending_word_search.h"

constinit const NotifierProvider<PendingWordSearch> pendingWordSearchProvider{};
