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
    const QString userId = ref.watch(currentUserIdProvider);
    const auto isSignedIn = [userId, container = QPointer(&ref.container())] {
        return isStillSignedIn(container, userId);
    };
    return std::make_shared<AiReportRepository>(send, isSignedIn);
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
    const QString userId = ref.read(currentUserIdProvider);
    if (userId.isEmpty())
        throw std::runtime_error("Sign in required");
    const auto requireUser = [&] {
        if (!ref.mounted() || !isStillSignedIn(&ref.container(), userId))
            throw std::runtime_error("Account changed");
    };
    const auto turn = co_await m_saves[messageId].next();
    requireUser();
    co_await ref.read(aiFeedbackProvider, future);
    requireUser();
    const auto client = ref.read(tamiroApiProvider)->aiFeedbackController();
    if (rating) {
        const bool isHelpful = rating == ResponseRating::helpful;
        co_await client->rateAiResponse(
            {.rating = isHelpful ? AiFeedbackRequestRating::Helpful : AiFeedbackRequestRating::Unhelpful}, messageId);
    } else {
        co_await client->removeAiFeedback(messageId);
    }
    requireUser();
    change([messageId, rating](ResponseRatings &ratings) {
        if (rating)
            ratings.insert(messageId, *rating);
        else
            ratings.remove(messageId);
    });
}

AiReportRepository::AiReportRepository(std::function<Task<>(AiReportRequest)> send, std::function<bool()> isSignedIn)
    : m_send(std::move(send)), m_isSignedIn(std::move(isSignedIn))
{}

void AiReportRepository::requireUser() const
{
    if (!m_isSignedIn())
        throw std::runtime_error("Account changed");
}

Task<> AiReportRepository::submit(AiReportRequest report)
{
    requireUser();
    co_await m_send(report);
    requireUser();
}
