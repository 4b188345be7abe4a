#pragma once
#include "app/data/local/keep_screen_on_controller.h"
#include "app/data/local/listen_settings.h"
#include "app/data/local/locale_controller.h"
#include "app/data/local/romaji_kana_controller.h"
#include "app/data/local/theme_mode_controller.h"
#include "platform/state/provider_watcher.h"

// The settings of this machine, as the settings screen shows and changes them.

class LanguageSetting : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    LanguageSetting() : ProviderWatcher(watching(localeProvider)) {}
};

class ThemeSetting : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    ThemeSetting() : ProviderWatcher(watching(themeModeProvider)) {}
};

class KeepScreenOnSetting : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    KeepScreenOnSetting() : ProviderWatcher(watching(keepScreenOnProvider)) {}
};

class RomajiKanaSetting : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    RomajiKanaSetting() : ProviderWatcher(watching(romajiKanaProvider)) {}
};

class ListenSetting : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    ListenSetting() : ProviderWatcher(watching(listenSettingsProvider)) {}
};
