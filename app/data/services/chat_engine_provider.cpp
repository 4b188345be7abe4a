#include "app/data/services/chat_engine_provider.h"

constinit const Provider<std::shared_ptr<ChatEngine>> chatEngineProvider{
    [](Ref) { return std::shared_ptr<ChatEngine>(); }};
