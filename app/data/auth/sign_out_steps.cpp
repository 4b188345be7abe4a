#include "app/data/auth/sign_out_steps.h"

#include "app/data/local/pending_reviews.h"
#include "app/data/local/provisional_word_ratings.h"
#include "app/data/local/stores.h"

constinit const Provider<QList<SignOutStep>> signOutStepsProvider{[](Ref ref) {
    const auto preferences = ref.watch(preferenceStoreProvider);
    return QList<SignOutStep>{
        [preferences](const QString &) { return clearProvisionalWordRatings(*preferences); },
    };
}};

constinit const Provider<QList<SignOutStep>> accountDeletionStepsProvider{[](Ref ref) {
    const auto preferences = ref.watch(preferenceStoreProvider);
    return QList<SignOutStep>{
        [preferences](const QString &userId) { return forgetPendingReviews(preferences, userId); },
    };
}};
