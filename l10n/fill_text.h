#pragma once
#include <QString>

#include <optional>

// Puts a value at every {name} of a text. Values are inserted as they stand: braces in them mean nothing.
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
        const QStringView name = QStringView(text).mid(open + 1, close - open - 1);
        const std::optional<QString> value = valueOf(name);
        if (!value)
            qWarning("No value for {%s} in: %s", qUtf8Printable(name.toString()), qUtf8Printable(text));
        filled += QStringView(text).mid(done, open - done);
        filled += value.value_or(QString());
        done = close + 1;
    }
    filled += QStringView(text).mid(done);
    return filled;
}
