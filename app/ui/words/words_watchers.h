#pragma once
#include "app/ui/words/kanji.h"
#include "app/ui/words/pending_word_search.h"
#include "app/ui/words/word_scope_counts.h"
#include "app/ui/words/words_list_view_model.h"
#include "platform/state/provider_watcher.h"

// The providers of words, for QML.

PROVIDER_WATCHER(WordsList, wordsListViewModelProvider);
PROVIDER_WATCHER(PendingSearch, pendingWordSearchProvider);
PROVIDER_WATCHER(WordCounts, wordScopeCountsProvider);
PROVIDER_WATCHER(KanjiInfo, kanjiLookupProvider);
