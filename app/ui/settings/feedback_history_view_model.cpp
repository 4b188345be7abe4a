#include "app/ui/settings/feedback_history_view_model.h"

#include "app/data/auth/auth_controller.h"
#include "platform/async/time_limit.h"

using namespace std::chrono_literals;

constinit const NotifierProvider<FeedbackHistoryViewModel, FeedbackRepository::Filter> feedbackHistoryViewModelProvider{
    Life::Watched};

Task<FeedbackHistoryState> FeedbackHistoryViewModel::build()
{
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
        appendPage(*now.value).detach();
}

Task<> FeedbackHistoryViewModel::appendPage(FeedbackHistoryState shown)
{
    const auto loading = AsyncValue<FeedbackHistoryState>::data(shown.withPageLoad(ReportPageLoad::Loading));
    setState(loading);
    FeedbackHistoryState next = shown.withPageLoad(ReportPageLoad::Failed);
    try {
        const auto page = co_await loadPage(shown.nextCursor);
        next = {shown.items + page.items, page.nextCursor};
    } catch (const std::exception &) {
        // the list offers another try
    }
    if (state() == loading) // not when the list has been loaded anew meanwhile
        setData(next);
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
