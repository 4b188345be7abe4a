#include "app/ui/words/word_scope_counts.h"
#include "app/data/repositories/word_repository.h"

static Task<WordScopeCounts> countWords(Ref ref)
{
    ref.watch(wordChangesProvider);
    const auto words = ref.watch(wordRepositoryProvider);
    const auto active = words->list(WordScope::active, WordSort::newest, {.limit = 1});
    const auto mastered = words->list(WordScope::mastered, WordSort::newest, {.limit = 1});
    const int learning = (co_await active).totalCount;
    co_return WordScopeCounts{.active = learning, .mastered = (co_await mastered).totalCount};
}

constinit const FutureProvider<WordScopeCounts> wordScopeCountsProvider{&countWords, Life::Watched};
