#include "app/ui/words/wordbook_candidates.h"

#include "app/data/repositories/wordbook_repository.h"

static Task<WordbookListResponse> candidates(std::shared_ptr<WordbookRepository> repository, bool withSubscribed)
{
    WordbookListResponse all = co_await repository->owned();
    if (!withSubscribed)
        co_return all;
    for (const WordbookResponse &wordbook : (co_await repository->subscribed()).wordbooks) {
        if (std::ranges::find(all.wordbooks, wordbook.id, &WordbookResponse::id) == all.wordbooks.end())
            all.wordbooks.append(wordbook);
    }
    co_return all;
}

constinit const FutureProvider<WordbookListResponse, bool> wordbookCandidatesProvider{
    [](Ref ref, const bool &withSubscribed) {
        ref.watch(wordbookChangesProvider);
        if (withSubscribed)
            ref.watch(sourceChangesProvider);
        return candidates(ref.watch(wordbookRepositoryProvider), withSubscribed);
    },
    Life::Watched};
