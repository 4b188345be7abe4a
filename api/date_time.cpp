#include "api/date_time.h"

#include <charconv>
#include <chrono>

namespace {

constexpr qint64 second = 1'000'000;
constexpr qint64 day = 86'400 * second;

struct Wall
{
    std::chrono::year_month_day date;
    qint64 time; // of the day, in microseconds
};

Wall wallOf(qint64 microseconds)
{
    const auto days = std::chrono::floor<std::chrono::days>(
        std::chrono::sys_time<std::chrono::microseconds>(std::chrono::microseconds(microseconds)));
    return {days, microseconds - qint64(days.time_since_epoch().count()) * day};
}

// Reads the text from the left; whatever does not fit leaves `failed` set.
struct Scanner
{
    std::string_view text;
    bool failed = false;

    bool skip(char wanted)
    {
        if (text.empty() || text.front() != wanted)
            return false;
        text.remove_prefix(1);
        return true;
    }
    void need(char wanted) { failed |= !skip(wanted); }
    int digits(size_t count, int most)
    {
        int value = 0;
        const auto *end = text.data() + std::min(count, text.size());
        const bool startsWithDigit = !text.empty() && text.front() >= '0' && text.front() <= '9';
        if (!startsWithDigit || text.size() < count || std::from_chars(text.data(), end, value).ptr != end ||
            value > most) {
            failed = true;
            return 0;
        }
        text.remove_prefix(count);
        return value;
    }
    // What follows the point of the seconds. Digits beyond microseconds are dropped.
    qint64 fraction()
    {
        qint64 value = 0;
        int read = 0;
        for (; !text.empty() && text.front() >= '0' && text.front() <= '9'; text.remove_prefix(1), ++read) {
            if (read < 6)
                value = value * 10 + (text.front() - '0');
        }
        failed |= read == 0;
        for (; read < 6; ++read)
            value *= 10;
        return value;
    }
};

qint64 timeOfDay(Scanner &in)
{
    qint64 time = in.digits(2, 23) * 3600 * second;
    if (!in.skip(':'))
        return time;
    time += in.digits(2, 59) * 60 * second;
    if (!in.skip(':'))
        return time;
    time += in.digits(2, 59) * second;
    if (in.skip('.') || in.skip(','))
        time += in.fraction();
    return time;
}

// How far the zone is ahead of UTC; nothing when the text names none.
std::optional<qint64> zoneOffset(Scanner &in)
{
    if (in.skip('Z') || in.skip('z'))
        return 0;
    const int sign = in.skip('+') ? 1 : in.skip('-') ? -1 : 0;
    if (sign == 0)
        return {};
    qint64 minutes = in.digits(2, 23) * 60;
    if (in.skip(':') || !in.text.empty())
        minutes += in.digits(2, 59);
    return sign * minutes * 60 * second;
}

} // namespace

DateTime::DateTime(const QDateTime &time)
    : m_wallClock(
          (time.timeSpec() == Qt::LocalTime ? QDateTime(time.date(), time.time(), Qt::UTC) : time).toMSecsSinceEpoch() *
          1000),
      m_isUtc(time.timeSpec() != Qt::LocalTime)
{}

DateTime DateTime::now()
{
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return fromMicrosecondsSinceEpoch(std::chrono::duration_cast<std::chrono::microseconds>(now).count());
}

DateTime DateTime::fromMicrosecondsSinceEpoch(qint64 microseconds) { return {microseconds, true}; }

std::optional<DateTime> DateTime::fromText(std::string_view text)
{
    Scanner in{text};
    const int year = in.digits(4, 9999);
    in.need('-');
    const int month = in.digits(2, 12);
    in.need('-');
    const int dayOfMonth = in.digits(2, 31);
    const auto date = std::chrono::year(year) / month / dayOfMonth;
    qint64 time = 0;
    std::optional<qint64> offset;
    if (!in.failed && !in.text.empty()) {
        in.failed = !in.skip('T') && !in.skip(' ');
        time = timeOfDay(in);
        offset = zoneOffset(in);
    }
    if (in.failed || !in.text.empty() || !date.ok())
        return {};
    const qint64 days = std::chrono::sys_days(date).time_since_epoch().count();
    return DateTime(days * day + time - offset.value_or(0), offset.has_value());
}

QString DateTime::toText() const
{
    const auto [date, time] = wallOf(m_wallClock);
    char text[40];
    const int length = std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02d.%03d", int(date.year()),
                                     unsigned(date.month()), unsigned(date.day()), int(time / (3600 * second)),
                                     int(time / (60 * second) % 60), int(time / second % 60), int(time / 1000 % 1000));
    QString result = QString::fromLatin1(text, length);
    if (const int rest = int(time % 1000); rest != 0)
        result += u"%1"_s.arg(rest, 3, 10, QLatin1Char('0'));
    return m_isUtc ? result + QLatin1Char('Z') : result;
}

qint64 DateTime::microsecondsSinceEpoch() const
{
    return m_isUtc ? m_wallClock : toQDateTime().toMSecsSinceEpoch() * 1000 + wallOf(m_wallClock).time % 1000;
}

QDateTime DateTime::toQDateTime() const
{
    return QDateTime(date(), QTime::fromMSecsSinceStartOfDay(int(wallOf(m_wallClock).time / 1000)),
                     m_isUtc ? Qt::UTC : Qt::LocalTime);
}

QDate DateTime::date() const
{
    const auto date = wallOf(m_wallClock).date;
    return {int(date.year()), int(unsigned(date.month())), int(unsigned(date.day()))};
}
