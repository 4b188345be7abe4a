#include "app/data/repositories/feedback_repository.h"

#include "api/feedback_client.h"
#include "api/survey_client.h"
#include "api/user_block_client.h"
#include "app/data/api/tamiro_api.h"

constinit const Provider<std::shared_ptr<FeedbackRepository>> feedbackRepositoryProvider{
    [](Ref ref) { return std::make_shared<FeedbackRepository>(*ref.watch(tamiroApiProvider), Changes(ref)); }};

constinit const FutureProvider<SurveyStatusResponse> surveyStatusProvider{
    [](Ref ref) { return ref.watch(feedbackRepositoryProvider)->surveyStatus(); }};

FeedbackRepository::FeedbackRepository(const TamiroApiClient &api, Changes changes)
    : m_feedback(api.feedbackController()), m_surveys(api.surveyController()), m_blocks(api.userBlockController()),
      m_changes(std::move(changes))
{}

Task<> FeedbackRepository::send(const QString &message, std::optional<FeedbackRequestCategory> category) const
{
    return m_feedback->submitFeedback({.category = category, .message = message});
}

Task<AuthoredFeedbackHistoryPage> FeedbackRepository::history(Filter filter, std::optional<QString> before) const
{
    return m_feedback->listAuthoredFeedbackHistory(
        {.before = std::move(before),
         .q = filter.text.isEmpty() ? std::nullopt : std::optional(filter.text),
         .kind = filter.kind});
}

Task<SurveyStatusResponse> FeedbackRepository::surveyStatus() const { return m_surveys->status(); }

Task<SurveyResponse> FeedbackRepository::submitSurvey(int milestone, SurveySubmitRequest answers) const
{
    return m_surveys->submitByMilestone(std::move(answers), milestone);
}

Task<> FeedbackRepository::blockUser(const QString &userId) const
{
    return m_changes.onceAgreed(m_blocks->block(userId), [userId](const Changes &changes) {
        changes.tell(sourceChangesProvider, {SourceChange::BlockedUsers, userId});
    });
}

size_t qHash(const FeedbackRepository::Filter &filter, size_t seed)
{
    return qHashMulti(seed, filter.kind ? int(*filter.kind) : -1, filter.text);
}
