#pragma once
#include "app/ui/words/kanji.h"
#include "app/ui/words/pending_word_search.h"
#include "app/ui/words/word_scope_counts.h"
#include "app/ui/words/words_list_view_model.h"
#include "platform/state/provider_watcher.h"

// The providers of words, for QML.

class WordsList : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    WordsList() : ProviderWatcher(watching(wordsListViewModelProvider)) {}
};

class PendingSearch : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    PendingSearch() : ProviderWatcher(watching(pendingWordSearchProvider)) {}
};

class WordCounts : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    WordCounts() : ProviderWatcher(watching(wordScopeCountsProvider)) {}
};

class KanjiInfo : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    KanjiInfo() : ProviderWatcher(watching(kanjiLookupProvider)) {}
};
