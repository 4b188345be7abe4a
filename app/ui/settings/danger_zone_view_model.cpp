#include "app/ui/settings/danger_zone_view_model.h"

#include "api/account_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/auth/auth_repository.h"
#include "app/data/auth/same_user.h"
#include "app/data/auth/sign_out_steps.h"
#include "app/data/local/error_log.h"
#include "app/data/local/pending_reviews.h"
#include "app/data/repositories/study_repository.h"
#include "app/data/services/api_failure.h"
#include "platform/async/ended.h"
#include "platform/http/http_client.h"

// The user can do nothing about what goes wrong here.
static Task<> onlyLogFailureOf(Ref ref, std::function<Task<>()> step)
{
    try {
        co_await step();
    } catch (...) {
        ref.read(errorLogProvider)->record(std::current_exception()).detach();
    }
}

static Task<bool> knowsTheUser(Ref ref)
{
    try {
        co_await ref.read(authRepositoryProvider)->me();
    } catch (const HttpFailure &failure) {
        co_return failure.status() != 401;
    } catch (const std::exception &) {
    }
    co_return true;
}

static Task<> deleteAtBackend(Ref ref)
{
    const SameUser user(ref.container());
    const auto deletion = ref.read(tamiroApiProvider)->accountController()->delete2();
    co_await ended(deletion);
    if (!mayHaveHappened(deletion.failure()) || !user.isHere() || co_await knowsTheUser(ref))
        deletion.result();
}

Reply DangerZoneViewModel::reset()
{
    return run([this] { return resetStudy(); });
}

Task<> DangerZoneViewModel::resetStudy()
{
    const SameUser user(ref.container());
    co_await ref.read(pendingReviewStoreProvider)->drain(); // what cannot be sent goes with the reset
    user.require();
    co_await ref.read(studyRepositoryProvider)->reset();
}

Reply DangerZoneViewModel::deleteAccount()
{
    return run([this] { return deleteForEver(); });
}

Task<> DangerZoneViewModel::deleteForEver()
{
    const SameUser user(ref.container());
    const QString userId = ref.read(currentUserIdProvider);
    co_await deleteAtBackend(ref);
    // A sign-out forgets the rest, but no longer knows whom when the session has ended meanwhile.
    if (!userId.isEmpty()) {
        for (const SignOutStep &forget : ref.read(accountDeletionStepsProvider) + ref.read(signOutStepsProvider))
            co_await onlyLogFailureOf(ref, [=] { return forget(userId); });
    }
    if (user.isHere())
        co_await onlyLogFailureOf(ref, [this] { return ref.notifier(authControllerProvider).signOut(); });
}

constinit const NotifierProvider<DangerZoneViewModel> dangerZoneViewModelProvider{Life::Watched};
