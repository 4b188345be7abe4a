#include "app/data/repositories/scoped_word_pool.h"

#include "app/data/repositories/word_pages.h"

Task<QList<WordResponse>> loadScopedWordPool(PracticeScope scope, std::shared_ptr<WordbookRepository> wordbooks,
                                             std::shared_ptr<WordRepository> words)
{
    if (scope.isEmpty())
        co_return (co_await words->allActive()).words;
    if (!wordbooks)
        throw std::logic_error("wordbook scope requires WordbookRepository");
    const auto pageAt = [=](int limit, int offset) {
        return wordbooks->words(scope, {.limit = limit, .offset = offset});
    };
    co_return (co_await firstWords(pageAt)).words;
}
