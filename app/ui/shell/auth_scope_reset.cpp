#include "app/ui/shell/auth_scope_reset.h"

#include "app/data/auth/auth_controller.h"
#include "app/data/repositories/feedback_repository.h"
#include "app/data/repositories/quiz_repository.h"
#include "app/data/repositories/study_repository.h"
#include "app/ui/quiz/practice/practice_view_model.h"
#include "app/ui/quiz/record/achievements_view_model.h"
#include "app/ui/quiz/record/quiz_history.h"
#include "app/ui/quiz/record/quiz_stats_view_model.h"
#include "app/ui/quiz/session/quiz_session_view_model.h"
#include "app/ui/quiz/settings/quiz_settings_view_model.h"
#include "app/ui/wordbooks/wordbooks_list_view_model.h"
#include "app/ui/words/words_list_view_model.h"

const std::vector<UserScopedCache> &userScopedCaches()
{
    static const std::vector<UserScopedCache> caches{
        surveyStatusProvider,         quizDueCountProvider,          quizStreakProvider,
        quizSessionViewModelProvider, quizSettingsViewModelProvider, practiceViewModelProvider,
        quizStatsViewModelProvider,   achievementsViewModelProvider, quizHistoryProvider,
        quizHistoryDayProvider,       quizHistoryExamplesProvider,   wordbooksListViewModelProvider,
        wordsListViewModelProvider,
    };
    return caches;
}

std::shared_ptr<void> watchAuthScopeReset(ProviderContainer &container, const std::vector<UserScopedCache> &caches)
{
    // Not by currentUserIdProvider, which changes later than what it is made of.
    return container.listen(authControllerProvider,
                            [&container, &caches](const AuthState &previous, const AuthState &next) {
                                if (previous.userId() == next.userId())
                                    return;
                                for (const UserScopedCache &cache : caches)
                                    cache.forget(container);
                            });
}
