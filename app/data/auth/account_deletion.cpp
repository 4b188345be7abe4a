#include "app/data/auth/account_deletion.h"

#include "api/account_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/auth/auth_repository.h"
#include "app/data/services/api_failure.h"
#include "platform/async/ended.h"
#include "platform/http/http_client.h"

using namespace Qt::StringLiterals;

// Earlier versions marked only those whose keys the key service had kept.
static const auto markedKey = u"accounts_with_keys_to_delete"_s;

QStringList accountsBeingDeleted(const PreferenceStore &preferences)
{
    return preferences.read<QStringList>(markedKey).value_or(QStringList());
}

Task<> markAccount(std::shared_ptr<PreferenceStore> preferences, QString userId, bool isBeingDeleted)
{
    QStringList all = accountsBeingDeleted(*preferences);
    if (all.contains(userId) == isBeingDeleted)
        return Task<>::ready();
    if (isBeingDeleted)
        all << userId;
    else
        all.removeAll(userId);
    return all.isEmpty() ? preferences->remove(markedKey) : preferences->write(markedKey, all);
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

Task<> deleteAtBackend(Ref ref, SameUser user)
{
    user.require();
    const auto deletion = ref.read(tamiroApiProvider)->accountController()->delete2();
    co_await ended(deletion);
    if (!mayHaveHappened(deletion.failure()) || !user.isHere() || co_await knowsTheUser(ref))
        deletion.result();
}
