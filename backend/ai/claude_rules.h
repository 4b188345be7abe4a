#pragma once
#include "backend/ai/provider.h"

// Throws a ProviderError for what Anthropic would refuse.
void checkClaudeRequest(const HttpMessage &message, const Json &body);
