#include "app/data/chat/ai_feedback.h"

#include "api/ai_feedback_client.h"
#include "api/tamiro_api_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/auth/auth_controller.h"

constinit const NotifierProvider<AiFeedbackNotifier> aiFeedbackProvider{};

constinit const Provider<std::shared_ptr<AiReportRepository>> aiReportRepositoryProvider{[](Ref ref) {
    const auto api = ref.watch(tamiroApiProvider);
    const auto send = [api](const AiReportRequest &report) {
        return api->aiReportController()->reportAiResponse(report);
    };
    return std::make_shared<AiReportRepository>(send, ref.watch(userWorkProvider));
}};

static ResponseRatings ratingsIn(const QList<AiFeedbackResponse> &items)
{
    ResponseRatings ratings;
    for (const AiFeedbackResponse &item : items) {
        if (item.rating == AiFeedbackResponseRating::Helpful)
            ratings.insert(item.messageId, ResponseRating::helpful);
        else if (item.rating == AiFeedbackResponseRating::Unhelpful)
            ratings.insert(item.messageId, ResponseRating::unhelpful);
    }
    return ratings;
}

Task<ResponseRatings> AiFeedbackNotifier::build()
{
    const QString userId = ref.watch(currentUserIdProvider);
    const auto api = ref.watch(tamiroApiProvider);
    if (userId.isEmpty())
        co_return ResponseRatings();
    co_return ratingsIn(co_await api->aiFeedbackController()->getAiFeedback());
}

Task<> AiFeedbackNotifier::save(QString messageId, std::optional<ResponseRating> rating)
{
    const UserWork work = ref.read(userWorkProvider);
    const auto turn = co_await m_saves[messageId].next();
    work.require();
    co_await ref.read(aiFeedbackProvider, future);
    work.require();
    const auto client = ref.read(tamiroApiProvider)->aiFeedbackController();
    if (rating) {
        const bool isHelpful = rating == ResponseRating::helpful;
        co_await client->rateAiResponse(
            {.rating = isHelpful ? AiFeedbackRequestRating::Helpful : AiFeedbackRequestRating::Unhelpful}, messageId);
    } else {
        co_await client->removeAiFeedback(messageId);
    }
    work.require();
    change([messageId, rating](ResponseRatings &ratings) {
        if (rating)
            ratings.insert(messageId, *rating);
        else
            ratings.remove(messageId);
    });
}

Task<> AiReportRepository::submit(AiReportRequest report)
{
    m_work.require();
    co_await m_send(report);
    m_work.require();
}
