#pragma once
#include "platform/state/provider.h"
#include "platform/state/reply.h"

enum class ThemeMode { system, light, dark };
QString nameOf(ThemeMode mode);
ThemeMode themeModeOf(const QString &name); // any other text means `system`

class ThemeModeController : public Notifier<ThemeMode>
{
    Q_OBJECT
public:
    ThemeMode build() override;
    Task<> setMode(ThemeMode mode);
    Q_INVOKABLE Reply setMode(const QString &name) { return setMode(themeModeOf(name)); }
};
extern const NotifierProvider<ThemeModeController> themeModeProvider;

template <>
inline QVariant toQml(const ThemeMode &mode)
{
    return nameOf(mode);
}
