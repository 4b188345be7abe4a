#include "app/ui/wordbooks/add_to_wordbook_view_model.h"
#include "app/data/repositories/word_pages.h"
#include "app/data/repositories/word_repository.h"
#include "app/data/repositories/wordbook_repository.h"
#include "app/ui/core/overlays.h"
#include "platform/async/ended.h"

constinit const NotifierProvider<WordbookAddWordsViewModel, QString> wordbookAddWordsViewModelProvider{Life::Watched};
constinit const NotifierProvider<AddToWordbookViewModel, QString> addToWordbookViewModelProvider{Life::Watched};

Task<WordbookAddWordsState> WordbookAddWordsViewModel::build()
{
    ref.listen(wordChangesProvider, [this](const auto &, const auto &) { catchUp(); });
    const auto kept = keptState();
    const auto active = firstWords([words = ref.read(wordRepositoryProvider)](int limit, int offset) {
        return words->list(WordScope::active, WordSort::newest, {.limit = limit, .offset = offset});
    });
    const auto members =
        firstWords([wordbooks = ref.read(wordbookRepositoryProvider), id = m_wordbookId](int limit, int offset) {
            return wordbooks->words(id, {.limit = limit, .offset = offset});
        });
    co_await ended(active, members);
    QSet<QString> memberIds;
    for (const WordResponse &word : members.result().words)
        memberIds.insert(word.id);
    WordbookAddWordsState choice = kept.value_or(WordbookAddWordsState());
    choice.all = active.result().words;
    choice.all.removeIf([&](const WordResponse &word) { return memberIds.contains(word.id); });
    QSet<QString> present;
    for (const WordResponse &word : std::as_const(choice.all))
        present.insert(word.id);
    choice.selectedIds.removeIf([&](const QString &id) { return !present.contains(id); });
    co_return choice;
}

QList<WordResponse> WordbookAddWordsState::candidates() const
{
    if (appliedQuery.isEmpty())
        return all;
    const auto contains = [this](const QString &text) { return text.toLower().contains(appliedQuery); };
    QList<WordResponse> found = all;
    found.removeIf([&](const WordResponse &word) {
        return !contains(word.term) && !contains(word.reading) && !contains(word.meaning);
    });
    return found;
}

void WordbookAddWordsViewModel::search(const QString &text)
{
    change([query = text.trimmed().toLower()](WordbookAddWordsState &choice) { choice.appliedQuery = query; });
}

void WordbookAddWordsViewModel::toggleSelect(const QString &wordId)
{
    change([=](WordbookAddWordsState &choice) {
        if (!choice.selectedIds.removeOne(wordId))
            choice.selectedIds.append(wordId);
    });
}

Task<int> WordbookAddWordsViewModel::addSelected()
{
    const auto choice = state().value;
    if (!choice || choice->selectedIds.isEmpty() || choice->isSubmitting)
        throw std::logic_error("submit() called with nothing selected or already in flight");
    change([](WordbookAddWordsState &choice) { choice.isSubmitting = true; });
    const auto addition = ref.read(wordbookRepositoryProvider)->addWords(m_wordbookId, choice->selectedIds);
    co_await ended(addition);
    if (addition.failure())
        change([](WordbookAddWordsState &choice) { choice.isSubmitting = false; });
    co_return addition.result();
}

Task<AddToWordbookState> AddToWordbookViewModel::build()
{
    ref.listen(wordbookChangesProvider, [this](const auto &, const WordbookChange &change) {
        if (change.wordIds.isEmpty())
            catchUp(); // another choice, or it is unknown what has become of the word
    });
    AddToWordbookState choice = keptState().value_or(AddToWordbookState());
    const auto repository = ref.read(wordbookRepositoryProvider);
    const auto owned = repository->owned();
    const auto holding = repository->forWord(m_wordId);
    co_await ended(owned, holding);
    choice.owned = owned.result().wordbooks;
    choice.memberOf.clear();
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
    change([=](AddToWordbookState &choice) {
        free(choice);
        choice.memberOf.removeOne(wordbookId); // a load may know already
        if (!wasMember)
            choice.memberOf.append(wordbookId);
    });
}

Reply AddToWordbookViewModel::toggle(const QString &wordbookId)
{
    return succeededOrTold(ref.read(overlaysProvider), toggleMembership(wordbookId), "wordbooks.toggleFailed");
}
