#include "app/data/repositories/scoped_word_pool.h"

Task<QList<WordResponse>> loadScopedWordPool(PracticeScope scope, std::shared_ptr<WordbookRepository> wordbooks,
                                             std::shared_ptr<WordRepository> words)
{
    if (scope.isEmpty())
        co_return (co_await words->allActive()).words;
    if (!wordbooks)
        throw std::logic_error("wordbook scope requires WordbookRepository");
    QList<WordResponse> pool;
    for (;;) {
        const WordListResponse page =
            co_await wordbooks->words(scope, {.limit = std::nullopt, .offset = int(pool.size())});
        pool += page.words;
        if (page.words.isEmpty() || pool.size() >= page.totalCount)
            co_return pool;
    }
}
