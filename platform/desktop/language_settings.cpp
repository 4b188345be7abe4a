#include "platform/desktop/language_settings.h"

#include <QDesktopServices>
#include <QUrl>

bool openLanguageSettings()
{
    return hasLanguageSettings && QDesktopServices::openUrl(QUrl(u"ms-settings:regionlanguage"_s));
}
