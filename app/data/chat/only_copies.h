#pragma once
#include "platform/state/provider.h"

// Whether conversations or attachments of the present user may exist on this machine only. The archive gets a moment to
// answer, and to receive what is being synchronised. Never fails.
Task<bool> hasOnlyCopies(Ref ref);
