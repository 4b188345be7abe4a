#include "app/ui/game_ocr/screen/region_results.h"

#include "app/data/local/stores.h"

static const QString key = QStringLiteral("game_ocr_show_region_results");

constinit const NotifierProvider<GameRegionResultsVisibility> gameRegionResultsVisibleProvider{};

bool GameRegionResultsVisibility::build() { return ref.watch(preferenceStoreProvider)->read<bool>(key).value_or(true); }

Task<> GameRegionResultsVisibility::show(bool visible)
{
    co_await ref.read(preferenceStoreProvider)->write(key, visible);
    setState(visible);
}
