#include "app/data/local/romaji_kana_controller.h"

#include "app/data/local/locale_controller.h"
#include "app/data/local/stores.h"

static const QString key = QStringLiteral("settings_romaji_kana");

constinit const NotifierProvider<RomajiKanaController> romajiKanaProvider{};

bool RomajiKanaController::build() { return ref.watch(preferenceStoreProvider)->read<bool>(key).value_or(true); }

Task<> RomajiKanaController::store(bool enabled)
{
    co_await ref.read(preferenceStoreProvider)->write(key, enabled);
    setState(enabled);
}

constinit const Provider<bool> romajiKanaEnabledProvider{
    [](Ref ref) { return ref.watch(localeProvider) == AppLanguage::ko || ref.watch(romajiKanaProvider); }};
