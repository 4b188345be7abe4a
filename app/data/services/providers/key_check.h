#pragma once
#include "app/domain/chat/api_key.h"
#include "app/domain/chat/chat_engine.h"
#include "platform/state/provider.h"

// Asks a provider whether it takes a key, with one tiny request. None when it does. Never fails.
using KeyCheck = std::function<Task<std::optional<InferFailure>>(ByokApiKey key, CancelToken cancel)>;
extern const Provider<KeyCheck, AiProvider> keyCheckOf;
