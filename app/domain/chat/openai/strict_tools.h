#pragma once
#include "app/domain/chat/chat_engine.h"

// A tool in the narrow form of JSON Schema that OpenAI holds its models to: every property is required, and one that
// may be missing may be null instead. Throws for a schema that has no such form; none of the catalog is like that.
Json toStrictResponsesTool(const ChatToolDef &tool);
