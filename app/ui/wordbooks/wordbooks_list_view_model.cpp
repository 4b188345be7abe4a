#include "app/ui/wordbooks/wordbooks_list_view_model.h"
#include "app/data/repositories/wordbook_repository.h"
#include "app/domain/words/record_lists.h"
#include "app/ui/wordbooks/wordbook_detail_view_model.h"
#include "platform/async/ended.h"

constinit const NotifierProvider<WordbooksListViewModel> wordbooksListViewModelProvider{};

static bool matches(const WordbookResponse &wordbook, const QString &query)
{
    const auto contains = [&](const QString &text) { return text.toLower().contains(query); };
    return contains(wordbook.name) || std::ranges::any_of(wordbook.tags, contains);
}

QList<WordbookResponse> WordbooksListState::visible() const
{
    QList<WordbookResponse> found = segment == WordbookSegment::Owned ? owned : subscribed;
    if (const QString query = appliedQuery.toLower(); !query.isEmpty())
        found.removeIf([&](const WordbookResponse &wordbook) { return !matches(wordbook, query); });
    if (sortOrder == SortOrder::Name)
        return sortedBy(found, [](const WordbookResponse &wordbook) { return wordbook.name.toLower(); });
    return sortedBy(found,
                    [](const WordbookResponse &wordbook) { return -wordbook.createdAt.microsecondsSinceEpoch(); });
}

Task<WordbooksListState> WordbooksListViewModel::build()
{
    const auto wordbooks = ref.watch(wordbookRepositoryProvider);
    const auto owned = wordbooks->owned();
    const auto subscribed = wordbooks->subscribed();
    co_await ended(owned, subscribed);
    WordbooksListState list{.owned = owned.result().wordbooks, .subscribed = subscribed.result().wordbooks};
    co_return list;
}

void WordbooksListViewModel::setSegment(WordbookSegment::Value segment)
{
    change([=](WordbooksListState &list) { list.segment = segment; });
}

void WordbooksListViewModel::setSort(SortOrder::Value sortOrder)
{
    change([=](WordbooksListState &list) { list.sortOrder = sortOrder; });
}

void WordbooksListViewModel::search(const QString &text)
{
    change([query = text.trimmed()](WordbooksListState &list) { list.appliedQuery = query; });
}

void WordbooksListViewModel::upsertOwned(WordbookResponse wordbook)
{
    change([wordbook = std::move(wordbook)](WordbooksListState &list) {
        list.owned.removeIf([&](const WordbookResponse &other) { return other.id == wordbook.id; });
        list.owned.append(wordbook);
    });
}

void WordbooksListViewModel::removeOwned(const QString &id)
{
    change([=](WordbooksListState &list) {
        list.owned.removeIf([&](const WordbookResponse &wordbook) { return wordbook.id == id; });
    });
}

void WordbooksListViewModel::wordsChanged(const QString &id, int added)
{
    ref.invalidate(wordbookDetailViewModelProvider(id));
    change([=](WordbooksListState &list) {
        const auto wordbook = std::ranges::find(list.owned, id, &WordbookResponse::id);
        if (wordbook != list.owned.end())
            wordbook->wordCount += added;
    });
}

void WordbooksListViewModel::removeSubscribedOf(const QString &userId)
{
    change([=](WordbooksListState &list) {
        list.subscribed.removeIf([&](const WordbookResponse &wordbook) { return wordbook.userId == userId; });
    });
}

Task<> WordbooksListViewModel::reloadSubscribed()
{
    if (!state().value)
        co_return;
    const WordbookListResponse reply = co_await ref.read(wordbookRepositoryProvider)->subscribed();
    change([wordbooks = reply.wordbooks](WordbooksListState &list) { list.subscribed = wordbooks; });
}
