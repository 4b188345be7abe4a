#pragma once
#include "app/ui/words/word_detail_view_model.h"
#include "app/ui/words/word_wordbooks.h"
#include "platform/state/provider_watcher.h"

// The providers of one word, for QML: `WordDetail { key: wordId }`.

class WordDetail : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    WordDetail() : ProviderWatcher(watching(wordDetailViewModelProvider)) {}
};

class WordWordbooks : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    WordWordbooks() : ProviderWatcher(watching(wordWordbooksViewModelProvider)) {}
};

class WordShowInfo : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    WordShowInfo() : ProviderWatcher(watching(wordDetailShowInfoProvider)) {}
};
