#include "app/domain/chat/chat_engine.h"

ChatCapabilities ChatCapabilities::withModel(ChatEngineKind engine, const QString &modelId)
{
    return {.engine = engine, .id = nameOf(engine) + u':' + modelId};
}
