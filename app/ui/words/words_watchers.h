#pragma once
#include "app/ui/words/pending_word_search.h"
#include "platform/state/provider_watcher.h"

// The providers of words, for QML.
class PendingSearch : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    PendingSearch() : ProviderWatcher(watching(pendingWordSearchProvider)) {}
};
