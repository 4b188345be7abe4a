#include "app/data/local/locale_controller.h"

#include "app/data/local/stores.h"

static const QString key = QStringLiteral("settings_language");

constinit const NotifierProvider<LocaleController> localeProvider{};

AppLanguage LocaleController::build()
{
    const auto stored = ref.watch(preferenceStoreProvider)->read<QString>(key);
    return stored == nameOf(AppLanguage::en) ? AppLanguage::en : AppLanguage::ko;
}

Task<> LocaleController::setLanguage(AppLanguage language)
{
    co_await ref.read(preferenceStoreProvider)->write(key, nameOf(language));
    LocaleSettings::instance().setLocale(language);
    setState(language);
}
