#include "app/ui/game_ocr/screen/region_results.h"

constinit const NotifierProvider<GameRegionResultsSwitch> gameRegionResultsVisibleProvider{};
