#include "app/domain/speech/spoken_parts.h"

#include <QRegularExpression>

QStringList spokenParts(const QString &text)
{
    // Up to the end of a sentence, or else to a pause, or else to the end of a short sentence.
    static const QRegularExpression part(
        uR"(.{30,100}?([。｡！？]+[」』]?|[.!?]\s|\n|\z)|.{30,100}([、､，]|,?\s)|.{1,30}(?1)|.{1,100})"_s,
        QRegularExpression::DotMatchesEverythingOption);
    QStringList parts;
    for (const QRegularExpressionMatch &found : part.globalMatch(text))
        parts << found.captured();
    return parts;
}
