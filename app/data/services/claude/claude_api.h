#pragma once
#include "app/data/services/providers/provider_api.h"

extern const ProviderApi claudeApi;
