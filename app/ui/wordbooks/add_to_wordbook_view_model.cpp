#include "app/ui/wordbooks/add_to_wordbook_view_model.h"
#include "app/data/repositories/word_repository.h"
#include "app/data/repositories/wordbook_repository.h"
#include "app/domain/words/record_lists.h"
#include "app/ui/wordbooks/wordbooks_list_view_model.h"
#include "app/ui/words/word_wordbooks.h"
#include "platform/async/ended.h"

constinit const NotifierProvider<WordbookAddWordsViewModel, QString> wordbookAddWordsViewModelProvider{Life::Watched};
constinit const NotifierProvider<AddToWordbookViewModel, QString> addToWordbookViewModelProvider{Life::Watched};

namespace {

// Everything, in pieces that don't hold up the screen.
constexpr int pageSize = 500;
Task<QList<WordResponse>> allPages(std::function<Task<WordListResponse>(int offset)> pageAt)
{
    QList<WordResponse> words;
    int offset = 0;
    while (true) {
        const WordListResponse page = co_await pageAt(offset);
        appendNew(words, page.words);
        offset += int(page.words.size());
        if (page.words.isEmpty() || offset >= page.totalCount)
            co_return words;
    }
}

Task<QList<WordResponse>> activeWords(std::shared_ptr<WordRepository> words)
{
    return allPages([words](int offset) {
        return words->list(WordScope::active, WordSort::newest, {.limit = pageSize, .offset = offset});
    });
}

Task<QList<WordResponse>> wordsIn(std::shared_ptr<WordbookRepository> wordbooks, QString id)
{
    return allPages(
        [wordbooks, id](int offset) { return wordbooks->words(id, {.limit = pageSize, .offset = offset}); });
}

} // namespace

Task<WordbookAddWordsState> WordbookAddWordsViewModel::build()
{
    const auto active = activeWords(ref.read(wordRepositoryProvider));
    const auto members = wordsIn(ref.read(wordbookRepositoryProvider), m_wordbookId);
    co_await ended(active, members);
    QSet<QString> memberIds;
    for (const WordResponse &word : members.result())
        memberIds.insert(word.id);
    m_all = active.result();
    m_all.removeIf([&](const WordResponse &word) { return memberIds.contains(word.id); });
    co_return WordbookAddWordsState{.candidates = m_all};
}

void WordbookAddWordsViewModel::search(const QString &text)
{
    auto choice = state().value;
    if (!choice)
        return;
    const QString query = text.trimmed().toLower();
    const auto contains = [&](const QString &text) { return text.toLower().contains(query); };
    choice->appliedQuery = query;
    choice->candidates = m_all;
    if (!query.isEmpty())
        choice->candidates.removeIf([&](const WordResponse &word) {
            return !contains(word.term) && !contains(word.reading) && !contains(word.meaning);
        });
    setData(*std::move(choice));
}

void WordbookAddWordsViewModel::toggleSelect(const QString &wordId)
{
    auto choice = state().value;
    if (!choice)
        return;
    if (!choice->selectedIds.removeOne(wordId))
        choice->selectedIds.append(wordId);
    setData(*std::move(choice));
}

Task<int> WordbookAddWordsViewModel::addSelected()
{
    auto choice = state().value;
    if (!choice || choice->selectedIds.isEmpty() || choice->isSubmitting)
        throw std::logic_error("submit() called with nothing selected or already in flight");
    choice->isSubmitting = true;
    setData(*choice);
    const auto addition = ref.read(wordbookRepositoryProvider)->addWords(m_wordbookId, choice->selectedIds);
    co_await ended(addition);
    if (addition.failure()) {
        if (auto present = state().value) {
            present->isSubmitting = false;
            setData(*std::move(present));
        }
        co_return addition.result(); // throws
    }
    ref.notifier(wordbooksListViewModelProvider).wordsChanged(m_wordbookId, addition.result());
    co_return addition.result();
}

Task<AddToWordbookState> AddToWordbookViewModel::build()
{
    const auto repository = ref.read(wordbookRepositoryProvider);
    const auto owned = repository->owned();
    const auto holding = repository->forWord(m_wordId);
    co_await ended(owned, holding);
    AddToWordbookState choice{.owned = owned.result().wordbooks};
    for (const WordbookResponse &wordbook : holding.result().wordbooks)
        choice.memberOf.append(wordbook.id);
    co_return choice;
}

Task<> AddToWordbookViewModel::toggleMembership(QString wordbookId)
{
    const auto before = state().value;
    if (!before || before->busyIds.contains(wordbookId))
        co_return;
    const bool wasMember = before->memberOf.contains(wordbookId);
    change([=](AddToWordbookState &choice) { choice.busyIds.append(wordbookId); });
    const auto free = [=](AddToWordbookState &choice) { choice.busyIds.removeOne(wordbookId); };
    try {
        const auto repository = ref.read(wordbookRepositoryProvider);
        if (wasMember)
            co_await repository->removeWord(wordbookId, m_wordId);
        else
            co_await repository->addWord(wordbookId, m_wordId);
    } catch (...) {
        change(free);
        throw;
    }
    ref.invalidate(wordWordbooksViewModelProvider(m_wordId));
    ref.notifier(wordbooksListViewModelProvider).wordsChanged(wordbookId, wasMember ? -1 : 1);
    change([=](AddToWordbookState &choice) {
        free(choice);
        if (wasMember)
            choice.memberOf.removeOne(wordbookId);
        else
            choice.memberOf.append(wordbookId);
    });
}
