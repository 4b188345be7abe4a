#pragma once
#include "app/data/local/setting.h"
#include "app/domain/app_language.h"

// The language of the interface: Korean unless the user chose English.
class LocaleController : public Setting<AppLanguage>
{
    Q_OBJECT
public:
    LocaleController() : Setting(QStringLiteral("settings_language"), AppLanguage::ko) {}
    Task<> setLanguage(AppLanguage language); // stored first, then shown
    Q_INVOKABLE Reply setLanguage(const QString &name) { return setLanguage(AppLocaleUtils::parse(name)); }
};
extern const NotifierProvider<LocaleController> localeProvider;

template <>
inline QVariant toQml(const AppLanguage &language)
{
    return nameOf(language);
}
