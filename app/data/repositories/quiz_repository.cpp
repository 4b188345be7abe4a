#include "app/data/repositories/quiz_repository.h"

#include "api/study_client.h"
#include "app/data/api/tamiro_api.h"

constinit const Provider<std::shared_ptr<QuizRepository>> quizRepositoryProvider{
    [](Ref ref) { return std::make_shared<QuizRepository>(ref.watch(tamiroApiProvider)); }};
constinit const NotifierProvider<QuizDueCount> quizDueCountProvider{};

Task<int> QuizRepository::dueCount() const
{
    const auto study = m_api->studyController();
    co_return (co_await study->dueCount()).count;
}

Task<int> QuizDueCount::build() { return ref.watch(quizRepositoryProvider)->dueCount(); }
