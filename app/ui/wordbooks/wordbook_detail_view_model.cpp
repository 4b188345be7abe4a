#include "app/ui/wordbooks/wordbook_detail_view_model.h"
#include "app/data/auth/auth_controller.h"
#include "app/data/repositories/wordbook_repository.h"
#include "app/domain/words/record_lists.h"
#include "app/ui/wordbooks/wordbooks_list_view_model.h"
#include "platform/async/ended.h"

constinit const NotifierProvider<WordbookDetailViewModel, QString> wordbookDetailViewModelProvider{Life::Watched};

int WordbookDetailState::masteredCount() const { return int(std::ranges::count(words, true, &WordResponse::mastered)); }

QList<WordResponse> WordbookDetailState::visible(const QString &query, WordSort sort, bool mastered) const
{
    const auto contains = [wanted = query.toLower()](const QString &text) { return text.toLower().contains(wanted); };
    QList<WordResponse> found;
    for (const WordResponse &word : words) {
        if (word.mastered == mastered &&
            (query.isEmpty() || contains(word.term) || contains(word.reading) || contains(word.meaning)))
            found.append(word);
    }
    if (sort == WordSort::alphabetical)
        return sortedBy(found, &WordResponse::term);
    return sortedBy(found, [](const WordResponse &word) { return -word.createdAt.microsecondsSinceEpoch(); });
}

static void takePage(WordbookDetailState &detail, const WordListResponse &page)
{
    appendNew(detail.words, page.words);
    detail.receivedCount += int(page.words.size());
    detail.totalCount = page.totalCount;
    detail.hasMore = !page.words.isEmpty() && detail.receivedCount < page.totalCount;
}

Task<WordbookDetailState> WordbookDetailViewModel::build()
{
    ++m_load;
    const auto repository = ref.read(wordbookRepositoryProvider);
    const auto wordbook = repository->get(m_wordbookId);
    const auto words = repository->words(m_wordbookId);
    co_await ended(wordbook, words);
    WordbookDetailState detail{.wordbook = wordbook.result()};
    detail.isOwner = detail.wordbook.userId == ref.read(currentUserIdProvider);
    takePage(detail, words.result());
    co_return detail;
}

void WordbookDetailViewModel::loadMore(bool everything)
{
    const auto now = state();
    if (!now.loading && now.value && now.value->hasMore && !now.value->isAppending)
        append(everything).detach();
}

Task<> WordbookDetailViewModel::append(bool everything)
{
    const int load = m_load;
    change([](WordbookDetailState &detail) {
        detail.isAppending = true;
        detail.appendFailure = nullptr;
    });
    const auto limit = everything ? std::optional(500) : std::nullopt;
    WordbookDetailState after = *state().value;
    do {
        const auto request =
            ref.read(wordbookRepositoryProvider)->words(m_wordbookId, {.limit = limit, .offset = after.receivedCount});
        co_await ended(request);
        if (load != m_load)
            co_return;
        after.appendFailure = request.failure();
        if (after.appendFailure)
            break;
        takePage(after, request.result());
    } while (everything && after.hasMore);
    change([=](WordbookDetailState &detail) {
        detail.words = after.words;
        detail.receivedCount = after.receivedCount;
        detail.totalCount = after.totalCount;
        detail.hasMore = after.hasMore;
        detail.appendFailure = after.appendFailure;
        detail.isAppending = false;
    });
}

void WordbookDetailViewModel::toggleReading()
{
    change([](WordbookDetailState &detail) { detail.showReading = !detail.showReading; });
}

void WordbookDetailViewModel::toggleMeaning()
{
    change([](WordbookDetailState &detail) { detail.showMeaning = !detail.showMeaning; });
}

void WordbookDetailViewModel::beginSaving()
{
    if (!state().value || state().value->isSaving)
        throw std::logic_error("update() called with no loaded state or in flight");
    change([](WordbookDetailState &detail) { detail.isSaving = true; });
}

Task<WordbookResponse> WordbookDetailViewModel::updateWordbook(QString description, QString name, bool shared,
                                                               QList<QString> tags)
{
    beginSaving();
    const auto update = ref.read(wordbookRepositoryProvider)
                            ->update(m_wordbookId, {.description = std::move(description),
                                                    .name = std::move(name),
                                                    .shared = shared,
                                                    .tags = std::move(tags)});
    co_await ended(update);
    if (update.failure()) {
        change([](WordbookDetailState &detail) { detail.isSaving = false; });
        co_return update.result(); // throws
    }
    const WordbookResponse wordbook = update.result();
    ref.notifier(wordbooksListViewModelProvider).upsertOwned(wordbook);
    const bool isStale = state().loading; // what is on its way may have left before the change
    change([=](WordbookDetailState &detail) {
        detail.wordbook = wordbook;
        detail.isSaving = false;
    });
    if (isStale)
        ref.invalidate(wordbookDetailViewModelProvider(m_wordbookId));
    co_return wordbook;
}

Task<bool> WordbookDetailViewModel::deleteWordbook()
{
    beginSaving();
    const auto deletion = ref.read(wordbookRepositoryProvider)->remove(m_wordbookId);
    co_await ended(deletion);
    if (deletion.failure()) {
        change([](WordbookDetailState &detail) { detail.isSaving = false; });
        deletion.result(); // throws
    }
    ref.notifier(wordbooksListViewModelProvider).removeOwned(m_wordbookId);
    co_return deletion.result();
}
