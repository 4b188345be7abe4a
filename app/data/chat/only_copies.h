#pragma once
#include "platform/state/provider.h"

// Whether conversations or attachments of the present user exist on this machine only, as far as it knows without
// asking the backend. What is being synchronised gets a moment to arrive there first. Never fails.
Task<bool> hasOnlyCopies(Ref ref);
