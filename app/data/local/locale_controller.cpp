#include "app/data/local/locale_controller.h"

constinit const NotifierProvider<LocaleController> localeProvider{};

Task<> LocaleController::setLanguage(AppLanguage language)
{
    co_await write(language);
    LocaleSettings::instance().setLocale(language);
    setState(language);
}
