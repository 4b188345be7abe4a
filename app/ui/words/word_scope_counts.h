#pragma once
#include "platform/state/provider.h"

// How many words the user is learning and has mastered.
struct WordScopeCounts
{
    Q_GADGET
    Q_PROPERTY(int active MEMBER active)
    Q_PROPERTY(int mastered MEMBER mastered)
public:
    int active = 0;
    int mastered = 0;
    bool operator==(const WordScopeCounts &) const = default;
};
extern const FutureProvider<WordScopeCounts> wordScopeCountsProvider;
