#include "app/data/local/theme_mode_controller.h"

constinit const NotifierProvider<ThemeModeController> themeModeProvider{};

Task<> ThemeModeController::setMode(ThemeMode mode) { return set(mode); }

Reply ThemeModeController::setMode(const QString &name)
{
    return set(fromName<ThemeMode>(name).value_or(ThemeMode::system));
}
