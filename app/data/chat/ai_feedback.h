#pragma once
#include "api/ai_feedback.h"
#include "platform/state/provider.h"

#include <QHash>

class AiFeedbackControllerClient;
class AiReportControllerClient;

// What the user thinks of the assistant's replies. The backend alone keeps it.
using ResponseRating = AiFeedbackRequestRating;
using ResponseRatings = QHash<QString, ResponseRating>; // by the reply's message identifier; none where unmarked

class AiFeedbackRepository : public KeptAlive
{
public:
    explicit AiFeedbackRepository(std::shared_ptr<AiFeedbackControllerClient> backend) : m_backend(std::move(backend))
    {}
    Task<ResponseRatings> load() const;
    Task<> save(QString messageId, std::optional<ResponseRating> rating) const; // none takes it back

private:
    const std::shared_ptr<AiFeedbackControllerClient> m_backend;
};
extern const Provider<std::shared_ptr<AiFeedbackRepository>> aiFeedbackRepositoryProvider;

class AiFeedbackNotifier : public AsyncNotifier<ResponseRatings>
{
    Q_OBJECT
public:
    Task<ResponseRatings> build() override;
    // The state follows once the backend has agreed.
    Task<> save(QString messageId, std::optional<ResponseRating> rating);

private:
    int m_builds = 0;
};
extern const NotifierProvider<AiFeedbackNotifier> aiFeedbackProvider;

// Reports replies for the user who was signed in when this was made, and for nobody else.
class AiReportRepository : public KeptAlive
{
public:
    AiReportRepository(std::shared_ptr<AiReportControllerClient> backend, std::function<bool()> isCurrentAccount)
        : m_backend(std::move(backend)), m_isCurrentAccount(std::move(isCurrentAccount))
    {}
    Task<> submit(AiReportRequest report) const;

private:
    const std::shared_ptr<AiReportControllerClient> m_backend;
    const std::function<bool()> m_isCurrentAccount;
};
extern const Provider<std::shared_ptr<AiReportRepository>> aiReportRepositoryProvider;
