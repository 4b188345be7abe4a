#pragma once
#include "api/json.h"
#include "platform/async/task.h"

#include <vector>

class PreferenceStore;

// The conversations of the first versions: sealed with a key of the user's, in the preferences that all users share.
// They are taken over once, and cleared at each sign-out.

bool hasLegacyChats(const PreferenceStore &preferences);
// As session records, to be answered in `language`. What another key has sealed, or is damaged, is left out.
std::vector<Json> legacyChats(const PreferenceStore &preferences, const QByteArray &key, const QString &language);
Task<> clearLegacyChats(PreferenceStore &preferences);
