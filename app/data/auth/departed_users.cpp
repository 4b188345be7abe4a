#include "app/data/auth/departed_users.h"

#include "app/data/auth/sign_out_steps.h"
#include "app/data/local/stores.h"
#include "platform/async/ended.h"

using namespace Qt::StringLiterals;
using Preferences = std::shared_ptr<PreferenceStore>;

static QString keyOf(Departure departure)
{
    // Earlier versions marked deleted accounts whose keys the key service had kept.
    return departure == Departure::signedOut ? u"signed_out_users"_s : u"accounts_with_keys_to_delete"_s;
}

static QStringList departed(const Preferences &preferences, Departure departure)
{
    return preferences->read<QStringList>(keyOf(departure)).value_or(QStringList());
}

static Task<> unmark(Preferences preferences, QString userId, Departure departure)
{
    QStringList all = departed(preferences, departure);
    if (all.removeAll(userId) == 0)
        return Task<>::ready();
    return all.isEmpty() ? preferences->remove(keyOf(departure)) : preferences->write(keyOf(departure), all);
}

Task<> markDeparted(Ref ref, QString userId, Departure departure)
{
    const Preferences preferences = ref.read(preferenceStoreProvider);
    QStringList all = departed(preferences, departure);
    if (!all.contains(userId))
        all << userId;
    return preferences->write(keyOf(departure), all);
}

Task<> unmarkDeparted(Ref ref, QString userId)
{
    const Preferences preferences = ref.read(preferenceStoreProvider);
    co_await ended(unmark(preferences, userId, Departure::signedOut),
                   unmark(preferences, userId, Departure::accountDeleted));
}

static Task<> run(SignOutStep step, QString userId) { co_await step(userId); }

// Each of them, whatever becomes of the others.
static Task<> runAll(QList<SignOutStep> steps, QString userId)
{
    std::exception_ptr failure;
    for (const SignOutStep &step : steps) {
        const auto cleared = run(step, userId);
        co_await ended(cleared);
        failure = failure ? failure : cleared.failure();
    }
    if (failure)
        std::rethrow_exception(failure);
}

static Task<> clear(Ref ref, Departure departure)
{
    const Preferences preferences = ref.read(preferenceStoreProvider);
    const QStringList userIds = departed(preferences, departure);
    if (userIds.isEmpty())
        co_return;
    QList<SignOutStep> steps = ref.read(signOutStepsProvider);
    if (departure == Departure::accountDeleted)
        steps = ref.read(accountDeletionStepsProvider) + steps;
    std::exception_ptr failure;
    for (const QString &userId : userIds) {
        const auto cleared = runAll(steps, userId);
        co_await ended(cleared);
        if (cleared.failure())
            failure = cleared.failure();
        else
            co_await unmark(preferences, userId, departure);
    }
    if (failure)
        std::rethrow_exception(failure);
}

Task<> clearDeparted(Ref ref)
{
    const auto deleted = clear(ref, Departure::accountDeleted), signedOut = clear(ref, Departure::signedOut);
    co_await ended(deleted, signedOut);
    deleted.result();
    signedOut.result();
}
