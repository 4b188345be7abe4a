#pragma once
#include "app/data/local/listen_settings.h"
#include "app/data/local/locale_controller.h"
#include "app/data/local/romaji_kana_controller.h"
#include "app/data/local/theme_mode_controller.h"
#include "app/native/keep_screen_on_controller.h"
#include "platform/state/provider_watcher.h"

// The settings of this machine, as the settings screen shows and changes them.

PROVIDER_WATCHER(LanguageSetting, localeProvider);
PROVIDER_WATCHER(ThemeSetting, themeModeProvider);
PROVIDER_WATCHER(KeepScreenOnSetting, keepScreenOnProvider);
PROVIDER_WATCHER(RomajiKanaSetting, romajiKanaProvider);
PROVIDER_WATCHER(ListenSetting, listenSettingsProvider);
