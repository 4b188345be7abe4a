#include "app/data/chat/ai_feedback.h"

#include "api/ai_feedback_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/auth/auth_controller.h"

constinit const Provider<std::shared_ptr<AiFeedbackRepository>> aiFeedbackRepositoryProvider{[](Ref ref) {
    return std::make_shared<AiFeedbackRepository>(ref.watch(tamiroApiProvider)->aiFeedbackController());
}};

Task<ResponseRatings> AiFeedbackRepository::load() const
{
    const QList<AiFeedbackResponse> items = co_await m_backend->getAiFeedback();
    ResponseRatings ratings;
    for (const AiFeedbackResponse &item : items) {
        if (item.rating == AiFeedbackResponseRating::Helpful)
            ratings.insert(item.messageId, ResponseRating::Helpful);
        else if (item.rating == AiFeedbackResponseRating::Unhelpful)
            ratings.insert(item.messageId, ResponseRating::Unhelpful);
    }
    co_return ratings;
}

Task<> AiFeedbackRepository::save(QString messageId, std::optional<ResponseRating> rating) const
{
    if (rating)
        co_await m_backend->rateAiResponse({.rating = *rating}, messageId);
    else
        co_await m_backend->removeAiFeedback(messageId);
}

constinit const NotifierProvider<AiFeedbackNotifier> aiFeedbackProvider{};

Task<ResponseRatings> AiFeedbackNotifier::build()
{
    ++m_builds;
    if (ref.watch(currentUserIdProvider).isEmpty())
        return Task<ResponseRatings>::ready({});
    return ref.watch(aiFeedbackRepositoryProvider)->load();
}

Task<> AiFeedbackNotifier::save(QString messageId, std::optional<ResponseRating> rating)
{
    const QPointer container = &ref.container();
    const QString userId = ref.read(currentUserIdProvider);
    if (!isStillSignedIn(container, userId))
        throw std::runtime_error("Sign in required");
    const auto repository = ref.read(aiFeedbackRepositoryProvider);
    const auto ratings = ref.read(aiFeedbackProvider, future);
    const int builds = m_builds;
    const auto requireSameState = [&] {
        if (!isStillSignedIn(container, userId) || m_builds != builds)
            throw std::runtime_error("Account changed");
        if (!ref.mounted())
            throw std::runtime_error("Feedback disposed");
    };
    co_await ratings;
    requireSameState();
    co_await repository->save(messageId, rating);
    requireSameState();
    change([messageId, rating](ResponseRatings &present) {
        if (rating)
            present.insert(messageId, *rating);
        else
            present.remove(messageId);
    });
}

constinit const Provider<std::shared_ptr<AiReportRepository>> aiReportRepositoryProvider{[](Ref ref) {
    const auto isCurrentAccount = [userId = ref.watch(currentUserIdProvider), container = QPointer(&ref.container())] {
        return isStillSignedIn(container, userId);
    };
    return std::make_shared<AiReportRepository>(ref.watch(tamiroApiProvider)->aiReportController(), isCurrentAccount);
}};

Task<> AiReportRepository::submit(AiReportRequest report) const
{
    const auto requireAccount = [this] {
        if (!m_isCurrentAccount())
            throw std::runtime_error("Account changed");
    };
    requireAccount();
    co_await m_backend->reportAiResponse(std::move(report));
    requireAccount();
}
