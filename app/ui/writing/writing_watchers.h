#pragma once
#include "app/native/writing/handwriting.h"
#include "platform/state/provider_watcher.h"

// Whether what reads handwriting is ready. `notifier.download()` makes it so, and answers whether it is.
PROVIDER_WATCHER(HandwritingReady, textRecognitionReadyProvider);

// Whether handwriting is offered at all.
PROVIDER_WATCHER(HandwritingSupported, handwritingSupportedProvider);
