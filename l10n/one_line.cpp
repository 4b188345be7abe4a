#include "l10n/one_line.h"

#include <QRegularExpression>

QString oneLine(const QString &text)
{
    static const QRegularExpression lineBreak(u"\\s*\\R\\s*"_s);
    const bool isOneLine = std::none_of(text.begin(), text.end(), [](QChar c) {
        return (c >= u'\n' && c <= u'\r') || c == QChar(0x85) || c == QChar::LineSeparator ||
               c == QChar::ParagraphSeparator;
    });
    return isOneLine ? text : text.split(lineBreak, Qt::SkipEmptyParts).join(QLatin1Char(' '));
}
