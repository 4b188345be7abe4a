#pragma once
#include <QObject>

// The interface languages; Korean is the base.
enum class AppLocale { ko, en };

namespace AppLocaleUtils {
// The locale that a language tag asks for ("en", "en-US"); Korean for any other language or text.
AppLocale parse(const QString &tag);
QString languageCode(AppLocale locale);
} // namespace AppLocaleUtils

// Which language the interface speaks now. The main window's is `instance()`; a window with an engine of its
// own can have settings of its own (see `useLocaleSettings`).
class LocaleSettings : public QObject
{
    Q_OBJECT
public:
    static LocaleSettings &instance();

    AppLocale currentLocale() const { return m_locale; }
    void setLocale(AppLocale locale);
    void setLocaleRaw(const QString &tag) { setLocale(AppLocaleUtils::parse(tag)); }

Q_SIGNALS:
    void localeChanged(AppLocale locale);

private:
    AppLocale m_locale = AppLocale::ko;
};
