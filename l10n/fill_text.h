#pragma once
#include <QString>

#include <optional>

// Puts a value at every {name} of a text, and at every {name:word|words} the form for one or for any other number.
// Values are inserted as they stand: braces in them mean nothing.
template <typename ValueOf>
QString fillText(const QString &text, ValueOf valueOf)
{
    qsizetype open = text.indexOf(QLatin1Char('{'));
    if (open < 0)
        return text;
    QString filled;
    qsizetype done = 0;
    for (; open >= 0; open = text.indexOf(QLatin1Char('{'), done)) {
        const qsizetype close = text.indexOf(QLatin1Char('}'), open);
        const QStringView place = QStringView(text).mid(open + 1, close - open - 1);
        const qsizetype colon = place.indexOf(QLatin1Char(':')), bar = place.indexOf(QLatin1Char('|'));
        const QStringView name = place.left(colon);
        const std::optional<QString> value = valueOf(name);
        if (!value)
            qWarning("No value for {%s} in: %s", qUtf8Printable(name.toString()), qUtf8Printable(text));
        filled += QStringView(text).mid(done, open - done);
        if (colon < 0)
            filled += value.value_or(QString());
        else
            filled += value == QLatin1String("1") ? place.mid(colon + 1, bar - colon - 1) : place.mid(bar + 1);
        done = close + 1;
    }
    filled += QStringView(text).mid(done);
    return filled;
}
