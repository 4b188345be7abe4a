#include "l10n/locale_settings.h"

#include <QRegularExpression>

AppLocale AppLocaleUtils::parse(const QString &tag)
{
    // A region in square brackets is a place holder that some systems write.
    static const QRegularExpression english(
        QRegularExpression::anchoredPattern(uR"(en([-_][A-Za-z]{4})?([-_]([A-Z]{2}|[0-9]{3}|\[[^\]]*\]))?)"_s));
    return english.match(tag).hasMatch() ? AppLocale::en : AppLocale::ko;
}

QString AppLocaleUtils::languageCode(AppLocale locale) { return locale == AppLocale::en ? u"en"_s : u"ko"_s; }

LocaleSettings &LocaleSettings::instance()
{
    static LocaleSettings settings;
    return settings;
}

void LocaleSettings::setLocale(AppLocale locale)
{
    if (m_locale == locale)
        return;
    m_locale = locale;
    Q_EMIT localeChanged(locale);
}
