#pragma once
#include "app/data/local/key_service.h"
#include "platform/state/provider_watcher.h"

PROVIDER_WATCHER(SecretsNotKeptState, secretsNotKeptProvider);
