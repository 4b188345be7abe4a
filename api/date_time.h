#pragma once
#include <QDateTime>
#include <QString>

#include <optional>
#include <string_view>

// A point in time as the backend writes it: to the microsecond, which QDateTime cannot hold, and either in
// UTC or in local time, which its text keeps apart by a "Z" at the end.
class DateTime
{
public:
    DateTime() = default; // the start of 1970 in UTC
    explicit DateTime(const QDateTime &time);
    static DateTime now();
    static DateTime fromMicrosecondsSinceEpoch(qint64 microseconds);

    // ISO 8601: a date, or a date and a time. With a zone it becomes a UTC time, without one it is a local
    // time.
    static std::optional<DateTime> fromText(std::string_view text);
    static std::optional<DateTime> fromText(QStringView text) { return fromText(text.toUtf8().toStdString()); }
    QString toText() const;

    qint64 microsecondsSinceEpoch() const;
    QDateTime toQDateTime() const;
    // The calendar date in the zone that the time is held in.
    QDate date() const;

    bool isBefore(const DateTime &other) const { return microsecondsSinceEpoch() < other.microsecondsSinceEpoch(); }
    // Equal means the same text; the same instant in another zone is not equal.
    bool operator==(const DateTime &) const = default;

private:
    DateTime(qint64 wallClock, bool isUtc) : m_wallClock(wallClock), m_isUtc(isUtc) {}

    // Microseconds since the start of 1970 as the clock shows them. So a local time reads back as it was
    // written, even one that a change of clocks leaves out.
    qint64 m_wallClock = 0;
    bool m_isUtc = true;
};
