#pragma once
#include "backend/ai/provider.h"

// Throws a ProviderError for what Anthropic would refuse.
void checkClaudeRequest(const HttpMessage &message, const Json &body);

// Under thinking that follows the first `at` messages: it is refused behind any other system text, tools or messages.
std::string thinkingSignature(const Json &body, size_t at);
