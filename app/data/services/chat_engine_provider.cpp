#include "app/data/services/chat_engine_provider.h"

#include "app/data/chat/ai_chat_settings.h"
#include "app/data/services/providers/provider_engine.h"

constinit const Provider<std::shared_ptr<ChatEngine>> chatEngineProvider{
    [](Ref ref) { return ref.watch(providerEngineOf(ref.watch(aiChatSettingsProvider, &AiChatSettings::provider))); }};
