#pragma once
#include "api/tamiro_api_client.h"
#include "platform/state/provider.h"

// The typed operations of the backend, over the session of this container.
extern const Provider<std::shared_ptr<TamiroApiClient>> tamiroApiProvider;
