#pragma once
#include "platform/state/provider.h"
#include "platform/storage/preference_store.h"
#include "platform/storage/secure_store.h"

// The settings and small data of this machine. main() gives the loaded store; read without that, it throws.
extern const Provider<std::shared_ptr<PreferenceStore>> preferenceStoreProvider;

// Secrets. The error log says when they last for this run only.
extern const Provider<std::shared_ptr<SecureStore>> secureStoreProvider;
