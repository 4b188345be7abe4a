#include "app/data/repositories/word_pages.h"

#include "app/domain/words/record_lists.h"

Task<WordListResponse> firstWords(std::function<Task<WordListResponse>(int limit, int offset)> pageAt, int wanted)
{
    constexpr int most = 500;
    WordListResponse found;
    int received = 0;
    while (true) {
        const WordListResponse page = co_await pageAt(std::min(wanted - received, most), received);
        appendNew(found.words, page.words);
        found.totalCount = page.totalCount;
        received += int(page.words.size());
        if (page.words.isEmpty() || received >= std::min(wanted, page.totalCount))
            co_return found;
    }
}
