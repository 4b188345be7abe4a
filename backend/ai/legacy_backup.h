#pragma once
#include "backend/server/call.h"

// The conversations of a backup in the old form, which is gone afterwards; none when there is no such backup.
// One that cannot be read stays, and ends the call: its owner can still save the original.
std::vector<Json> takeLegacySessions(Call &call);
