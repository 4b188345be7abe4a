#pragma once
#include "app/domain/app_language.h"
#include "platform/state/provider.h"
#include "platform/state/reply.h"

// The language of the interface: Korean unless the user chose English.
class LocaleController : public Notifier<AppLanguage>
{
    Q_OBJECT
public:
    AppLanguage build() override;
    Task<> setLanguage(AppLanguage language); // stored first, then shown
    Q_INVOKABLE Reply setLanguage(const QString &name) { return setLanguage(AppLocaleUtils::parse(name)); }
};
extern const NotifierProvider<LocaleController> localeProvider;

template <>
inline QVariant toQml(const AppLanguage &language)
{
    return nameOf(language);
}
