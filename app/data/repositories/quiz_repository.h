#pragma once
#include "platform/state/provider.h"

class TamiroApiClient;

// The study's cards and settings at the backend.
class QuizRepository
{
public:
    explicit QuizRepository(std::shared_ptr<TamiroApiClient> api) : m_api(std::move(api)) {}
    Task<int> dueCount() const;

private:
    const std::shared_ptr<TamiroApiClient> m_api;
};
extern const Provider<std::shared_ptr<QuizRepository>> quizRepositoryProvider;

// How many cards are due now.
class QuizDueCount : public AsyncNotifier<int>
{
    Q_OBJECT
public:
    Task<int> build() override;
};
extern const NotifierProvider<QuizDueCount> quizDueCountProvider;
