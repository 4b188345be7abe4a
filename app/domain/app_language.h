#pragma once
#include "l10n/locale_settings.h"

// The language of the interface is also that of the content the backend is asked for.
using AppLanguage = AppLocale;
// "ko" or "en": as requests and the preference store have it.
inline QString nameOf(AppLanguage language) { return AppLocaleUtils::languageCode(language); }
