#pragma once
#include "platform/storage/preference_store.h"

// An earlier version kept ratings here that were not sent yet. Nothing reads them any more.
inline Task<> clearProvisionalWordRatings(PreferenceStore &preferences)
{
    return preferences.remove(u"tamiro_provisional_word_ratings_v1"_s);
}
