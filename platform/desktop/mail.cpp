#include "platform/desktop/mail.h"

#include <QDesktopServices>
#include <QUrl>

#ifdef Q_OS_WIN
static constexpr qsizetype longestAddress = 2000;
#else
static constexpr qsizetype longestAddress = 100'000; // an argument of a program has 128 KB at most
#endif

MailStart startMail(const QString &text)
{
    static const QByteArray start = "mailto:?body=";
    // Mail programs know no other line end in an address.
    const QByteArray address = start + QUrl::toPercentEncoding(QString(text).replace(u'\n', QLatin1String("\r\n")));
    const bool fits = address.size() <= longestAddress;
    if (!QDesktopServices::openUrl(QUrl::fromEncoded(fits ? address : "mailto:")))
        return MailStart::failed;
    return fits ? MailStart::withText : MailStart::withoutText;
}
