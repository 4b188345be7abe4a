#pragma once
#include "app/native/writing/handwriting.h"
#include "platform/state/provider_watcher.h"

// Whether handwriting is offered at all.
PROVIDER_WATCHER(HandwritingSupported, handwritingSupportedProvider);
