#include "app/data/auth/account_deletion.h"

#include "api/account_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/auth/auth_repository.h"
#include "app/data/services/api_failure.h"
#include "platform/async/ended.h"
#include "platform/http/http_client.h"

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

Task<> deleteAtBackend(Ref ref, UserWork work)
{
    work.require();
    const auto deletion = ref.read(tamiroApiProvider)->accountController()->delete2();
    co_await ended(deletion);
    if (!mayHaveHappened(deletion.failure()) || !work.goesOn() || co_await knowsTheUser(ref))
        deletion.result();
}
