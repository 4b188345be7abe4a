#include "app/ui/feedback/feedback_sheet.h"

#include "app/data/repositories/feedback_repository.h"
#include "app/data/repositories/wordbook_repository.h"

Task<bool> showFeedbackSheet(std::shared_ptr<Overlays> overlays, FeedbackSheetKind::Value kind, QString wordbookId)
{
    const QVariant sent = co_await overlays->showTamiroBottomSheet(
        {qmlType(u"Tamiro.Feedback"_s, u"FeedbackSheet"_s), {{u"kind"_s, kind}, {u"wordbookId"_s, wordbookId}}}, true);
    co_return sent.toBool();
}

Reply FeedbackSheets::show(FeedbackSheetKind::Value kind, const QString &wordbookId) const
{
    return showFeedbackSheet(providerContainerOf(parent())->read(overlaysProvider), kind, wordbookId);
}

Reply FeedbackSheetViewModel::send(const QString &message, const QVariant &category)
{
    const auto topic = category.isNull() ? std::nullopt : std::optional(FeedbackRequestCategory(category.toInt()));
    return run([=, this] { return ref.read(feedbackRepositoryProvider)->send(message, topic); });
}

Reply FeedbackSheetViewModel::report(const QString &wordbookId, const QString &reason)
{
    return run([=, this] { return ref.read(wordbookRepositoryProvider)->report(wordbookId, reason); });
}

constinit const NotifierProvider<FeedbackSheetViewModel> feedbackSheetViewModelProvider{Life::Watched};
