#include "app/ui/words/word_wordbooks.h"
#include "app/data/repositories/wordbook_repository.h"

constinit const FutureProvider<WordbookListResponse, QString> wordWordbooksViewModelProvider{
    [](Ref ref, const QString &wordId) { return ref.watch(wordbookRepositoryProvider)->forWord(wordId); },
    Life::Watched};
