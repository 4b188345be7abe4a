#pragma once
#include "app/native/listening/listen_session_view_model.h"
#include "platform/state/provider_watcher.h"

PROVIDER_WATCHER(ListenSession, listenSessionViewModelProvider);
PROVIDER_WATCHER(ListenReplaySession, listenReplayViewModelProvider);
