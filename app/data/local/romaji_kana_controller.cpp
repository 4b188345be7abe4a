#include "app/data/local/romaji_kana_controller.h"

#include "app/data/local/locale_controller.h"

constinit const NotifierProvider<RomajiKanaSwitch> romajiKanaProvider{};

constinit const Provider<bool> romajiKanaEnabledProvider{
    [](Ref ref) { return ref.watch(localeProvider) == AppLanguage::ko || ref.watch(romajiKanaProvider); }};
