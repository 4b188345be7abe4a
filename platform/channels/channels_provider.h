#pragma once
#include "platform/channels/channels.h"
#include "platform/state/provider.h"

// Whoever starts the application gives it its channels. Without that no method is known and no event comes.
extern const Provider<std::shared_ptr<Channels>> channelsProvider;
