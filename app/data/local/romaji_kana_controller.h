#pragma once
#include "app/data/local/setting.h"

// Whether the dictionary search turns romaji into kana while the interface is English.
struct RomajiKanaSwitch : SwitchSetting
{
    RomajiKanaSwitch() : SwitchSetting(QStringLiteral("settings_romaji_kana"), true) {}
};
extern const NotifierProvider<RomajiKanaSwitch> romajiKanaProvider;

// Always on in the Korean interface, where Latin letters mean nothing else.
extern const Provider<bool> romajiKanaEnabledProvider;
