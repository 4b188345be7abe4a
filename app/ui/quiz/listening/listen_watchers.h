#pragma once
#include "app/data/listening/listen_session_view_model.h"
#include "platform/state/provider_watcher.h"

PROVIDER_WATCHER(ListenSession, listenSessionViewModelProvider);
PROVIDER_WATCHER(ListenReplaySession, listenReplayViewModelProvider);
