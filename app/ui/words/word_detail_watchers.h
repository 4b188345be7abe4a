#pragma once
#include "app/ui/words/word_detail_view_model.h"
#include "app/ui/words/word_wordbooks.h"
#include "platform/state/provider_watcher.h"

// The providers of one word, for QML: `WordDetail { key: wordId }`.

PROVIDER_WATCHER(WordDetail, wordDetailViewModelProvider);
PROVIDER_WATCHER(WordWordbooks, wordWordbooksViewModelProvider);
PROVIDER_WATCHER(WordShowInfo, wordDetailShowInfoProvider);
