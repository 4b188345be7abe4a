#include "app/ui/wordbooks/wordbook_import_view_model.h"
#include "app/data/repositories/feedback_repository.h"
#include "app/data/repositories/wordbook_repository.h"
#include "app/domain/words/record_lists.h"
#include "platform/async/ended.h"

constinit const NotifierProvider<WordbookPreviewViewModel, QString> wordbookPreviewViewModelProvider{Life::Watched};
constinit const NotifierProvider<WordbookImportViewModel> wordbookImportViewModelProvider{Life::Watched};

Task<WordListResponse> WordbookPreviewViewModel::page(int offset) const
{
    return ref.read(wordbookRepositoryProvider)->words(m_wordbookId, {.limit = 30, .offset = offset});
}

Task<WordbookPreviewState> WordbookPreviewViewModel::build()
{
    const WordListResponse first = co_await page(0);
    co_return WordbookPreviewState{.words = first.words, .totalCount = first.totalCount};
}

void WordbookPreviewViewModel::loadMore()
{
    const auto now = state();
    if (!now.loading && now.value && !now.value->loadingMore && now.value->hasMore())
        append().detach();
}

Task<> WordbookPreviewViewModel::append()
{
    WordbookPreviewState preview = *state().value;
    preview.loadingMore = true;
    setData(preview);
    const auto next = page(int(preview.words.size()));
    co_await ended(next);
    preview.loadingMore = false;
    if (!next.failure()) { // else the next scrolling asks again
        appendNew(preview.words, next.result().words);
        preview.totalCount = next.result().totalCount;
    }
    setData(std::move(preview));
}

template <typename T>
Task<T> WordbookImportViewModel::during(WordbookImportAction::Value action, Task<T> request)
{
    setState(action);
    co_await ended(request);
    setState(WordbookImportAction::None);
    co_return request.result();
}

Task<> WordbookImportViewModel::changeSubscription(QString wordbookId, bool subscribed)
{
    const auto repository = ref.read(wordbookRepositoryProvider);
    if (subscribed)
        co_await during(WordbookImportAction::Subscribe, repository->subscribe(wordbookId));
    else
        co_await during(WordbookImportAction::Subscribe, repository->unsubscribe(wordbookId));
}

Task<> WordbookImportViewModel::copyToOwn(QString wordbookId, QString description, QString name)
{
    const auto request =
        ref.read(wordbookRepositoryProvider)
            ->copy(wordbookId, description.isEmpty() ? std::nullopt : std::optional(description), name);
    co_await during(WordbookImportAction::Copy, request);
}

Task<> WordbookImportViewModel::blockUser(QString userId)
{
    co_await during(WordbookImportAction::Block, ref.read(feedbackRepositoryProvider)->blockUser(userId));
}
