#include "app/ui/words/word_scope_counts.h"
#include "app/data/repositories/word_repository.h"
#include "platform/async/ended.h"

static Task<WordScopeCounts> countWords(Ref ref)
{
    ref.watch(wordChangesProvider);
    const auto words = ref.watch(wordRepositoryProvider);
    const auto active = words->list(WordScope::active, WordSort::newest, {.limit = 1});
    const auto mastered = words->list(WordScope::mastered, WordSort::newest, {.limit = 1});
    co_await ended(active, mastered);
    co_return WordScopeCounts{.active = active.result().totalCount, .mastered = mastered.result().totalCount};
}

constinit const FutureProvider<WordScopeCounts> wordScopeCountsProvider{&countWords, Life::Watched};
