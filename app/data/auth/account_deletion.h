#pragma once
#include "app/data/auth/same_user.h"
#include "platform/storage/preference_store.h"

// Accounts whose deletion was asked for, until this machine has forgotten them. They are marked before the backend
// hears of it: the program may end before the answer comes, and nobody could ask for the rest any more.
QStringList accountsBeingDeleted(const PreferenceStore &preferences);
Task<> markAccount(std::shared_ptr<PreferenceStore> preferences, QString userId, bool isBeingDeleted);

// Fails only when the account is still there, or its user isn't.
Task<> deleteAtBackend(Ref ref, SameUser user);
