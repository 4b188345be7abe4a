#pragma once
#include "app/data/listening/listen_session_view_model.h"
#include "platform/state/provider_watcher.h"

class ListenSession : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    ListenSession() : ProviderWatcher(watching(listenSessionViewModelProvider)) {}
};

class ListenReplaySession : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    ListenReplaySession() : ProviderWatcher(watching(listenReplayViewModelProvider)) {}
};
