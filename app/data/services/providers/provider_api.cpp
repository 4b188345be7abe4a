#include "app/data/services/providers/provider_api.h"

#include "app/data/services/claude/claude_api.h"
#include "app/data/services/openai/openai_api.h"

const ProviderApi &apiOf(AiProvider provider) { return provider == AiProvider::claude ? claudeApi : openAiApi; }
