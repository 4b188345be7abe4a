#pragma once
#include "app/domain/chat/chat_engine.h"
#include "platform/state/provider.h"

// The engine of the provider that the learner has selected. It changes with the user and the selected model; an old one
// answers nothing any more.
extern const Provider<std::shared_ptr<ChatEngine>> chatEngineProvider;
