#pragma once
#include "backend/ai/provider.h"

// Throws a ProviderError for what OpenAI would refuse.
void checkOpenAiRequest(const HttpMessage &message, const Json &body);
