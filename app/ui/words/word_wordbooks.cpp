#include "app/ui/words/word_wordbooks.h"
#include "app/data/repositories/wordbook_repository.h"

static Task<WordbookListResponse> wordbooksOf(Ref ref, const QString &wordId)
{
    ref.listen(wordbookChangesProvider, [=](const auto &, const WordbookChange &change) {
        if (change.wordIds.isEmpty() || change.wordIds.contains(wordId))
            ref.invalidate(wordWordbooksViewModelProvider(wordId));
    });
    return ref.watch(wordbookRepositoryProvider)->forWord(wordId);
}

constinit const FutureProvider<WordbookListResponse, QString> wordWordbooksViewModelProvider{&wordbooksOf,
                                                                                             Life::Watched};
