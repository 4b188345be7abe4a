#include "app/data/local/theme_mode_controller.h"

#include "app/data/local/stores.h"

static const QString key = QStringLiteral("settings_theme_mode");

constinit const NotifierProvider<ThemeModeController> themeModeProvider{};

QString nameOf(ThemeMode mode)
{
    switch (mode) {
    case ThemeMode::light:
        return QStringLiteral("light");
    case ThemeMode::dark:
        return QStringLiteral("dark");
    case ThemeMode::system:
        break;
    }
    return QStringLiteral("system");
}

ThemeMode themeModeOf(const QString &name)
{
    for (const auto mode : {ThemeMode::light, ThemeMode::dark}) {
        if (name == nameOf(mode))
            return mode;
    }
    return ThemeMode::system;
}

ThemeMode ThemeModeController::build()
{
    return themeModeOf(ref.watch(preferenceStoreProvider)->read<QString>(key).value_or(QString()));
}

Task<> ThemeModeController::setMode(ThemeMode mode)
{
    co_await ref.read(preferenceStoreProvider)->write(key, nameOf(mode));
    setState(mode);
}
