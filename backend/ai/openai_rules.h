#pragma once
#include "backend/ai/provider.h"

// Throws a ProviderError for what OpenAI would refuse.
void checkOpenAiRequest(const HttpMessage &message, const Json &body);
// For a call that follows from this reasoning: who brings one back has to bring the other.
std::string callIdAfter(const std::string &reasoningId, size_t place);
