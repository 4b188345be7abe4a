#include "l10n/one_line.h"

#include <QRegularExpression>

QString oneLine(const QString &text)
{
    static const QRegularExpression lineBreak(QStringLiteral("\\s*\\R\\s*"));
    return text.split(lineBreak, Qt::SkipEmptyParts).join(QLatin1Char(' '));
}
