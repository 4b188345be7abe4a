#pragma once
#include <QDateTime>

#include <string>

// The study day begins at the learner's notification time in Korea, whatever zone anybody's clock is in.
inline std::string studyDayOf(const QDateTime &moment, int startMinutes)
{
    const QDateTime shifted = moment.toUTC().addSecs((9 * 60 - startMinutes) * 60);
    return shifted.date().toString(QStringLiteral("yyyy-MM-dd")).toStdString();
}

inline QDate dateOf(const std::string &day)
{
    return QDate::fromString(QString::fromStdString(day), Qt::ISODate);
}
