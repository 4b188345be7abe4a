#pragma once
#include "platform/state/provider.h"
#include "platform/state/provider_watcher.h"
#include "platform/state/reply.h"

// Whether the screen shows what each region of the selected capture profile reads.
class GameRegionResultsVisibility : public Notifier<bool>
{
    Q_OBJECT
public:
    bool build() override;
    Task<> show(bool visible);
    Q_INVOKABLE Reply setVisible(bool visible) { return show(visible); }
};
extern const NotifierProvider<GameRegionResultsVisibility> gameRegionResultsVisibleProvider;

PROVIDER_WATCHER(GameRegionResultsVisible, gameRegionResultsVisibleProvider);
