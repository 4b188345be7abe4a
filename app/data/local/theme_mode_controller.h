#pragma once
#include "app/data/local/setting.h"

enum class ThemeMode { system, light, dark };
template <>
inline constexpr std::array storedNames<ThemeMode>{"system", "light", "dark"};

class ThemeModeController : public Setting<ThemeMode>
{
    Q_OBJECT
public:
    ThemeModeController() : Setting(u"settings_theme_mode"_s, ThemeMode::system) {}
    Task<> setMode(ThemeMode mode);
    Q_INVOKABLE Reply setMode(const QString &name);
};
extern const NotifierProvider<ThemeModeController> themeModeProvider;

template <>
inline QVariant toQml(const ThemeMode &mode)
{
    return nameOf(mode);
}
