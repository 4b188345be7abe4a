#pragma once
#include "app/data/local/setting.h"
#include "platform/state/provider_watcher.h"

// Whether the screen shows what each region of the selected capture profile reads.
struct GameRegionResultsSwitch : SwitchSetting
{
    GameRegionResultsSwitch() : SwitchSetting(u"game_ocr_show_region_results"_s, true) {}
};
extern const NotifierProvider<GameRegionResultsSwitch> gameRegionResultsVisibleProvider;

PROVIDER_WATCHER(GameRegionResultsVisible, gameRegionResultsVisibleProvider);
