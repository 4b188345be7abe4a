#pragma once
#include "app/domain/chat/chat_engine.h"

// A tool as Claude is offered it. What a schema can't say there stands in its descriptions.
Json toClaudeTool(const ChatToolDef &tool);
