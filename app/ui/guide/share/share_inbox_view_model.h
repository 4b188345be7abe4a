#pragma once
#include "platform/state/action.h"
#include "platform/state/provider.h"
#include "platform/state/provider_watcher.h"
#include "platform/state/reply.h"

// Takes what was shared to the screen where it belongs, while somebody waits for that.
class ShareInboxViewModel : public ActionNotifier
{
    Q_OBJECT
public:
    Q_INVOKABLE Reply open();

private:
    Task<> goToShared();
};
extern const NotifierProvider<ShareInboxViewModel> shareInboxViewModelProvider;

class ShareInboxWatcher : public ProviderWatcher
{
    Q_OBJECT
    QML_NAMED_ELEMENT(SharedItem)
public:
    ShareInboxWatcher() : ProviderWatcher(watching(shareInboxViewModelProvider)) {}
};
