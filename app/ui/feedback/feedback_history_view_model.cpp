#include "app/ui/feedback/feedback_history_view_model.h"

#include "app/data/auth/auth_controller.h"
#include "platform/async/ended.h"
#include "platform/async/time_limit.h"

using namespace std::chrono_literals;

constinit const NotifierProvider<FeedbackHistoryViewModel, FeedbackRepository::Filter> feedbackHistoryViewModelProvider{
    Life::Watched};

Task<FeedbackHistoryState> FeedbackHistoryViewModel::build()
{
    ++m_load;
    if (ref.watch(currentUserIdProvider).isEmpty())
        co_return FeedbackHistoryState();
    ref.watch(feedbackRepositoryProvider);
    const auto page = co_await loadPage({});
    co_return FeedbackHistoryState{page.items, page.nextCursor};
}

void FeedbackHistoryViewModel::loadMore()
{
    const auto now = state();
    if (!now.loading && now.value && now.value->nextCursor && now.value->pageLoad != ReportPageLoad::Loading)
        appendPage(now.value->nextCursor).detach();
}

Task<> FeedbackHistoryViewModel::appendPage(std::optional<QString> before)
{
    const int load = m_load;
    change([](FeedbackHistoryState &list) { list.pageLoad = ReportPageLoad::Loading; });
    const auto next = loadPage(std::move(before));
    co_await ended(next);
    if (load != m_load) // the list has been loaded anew meanwhile
        co_return;
    change([next](FeedbackHistoryState &list) {
        list.pageLoad = next.failure() ? ReportPageLoad::Failed : ReportPageLoad::Idle;
        if (next.failure()) // the list offers another try
            return;
        list.items += next.result().items;
        list.nextCursor = next.result().nextCursor;
    });
}

Task<AuthoredFeedbackHistoryPage> FeedbackHistoryViewModel::loadPage(std::optional<QString> before) const
{
    return withTimeLimit(ref.read(feedbackRepositoryProvider)->history(m_filter, std::move(before)), 12s);
}

QVariant FeedbackHistory::filter(const QVariant &kind, const QString &text)
{
    const auto wanted = kind.isNull() ? std::nullopt : std::optional(AuthoredFeedbackKind(kind.toInt()));
    return QVariant::fromValue(FeedbackRepository::Filter{wanted, text});
}
