#pragma once
#include <QDateTime>

#include <string>

// The one clock of the server. Tests set it; from then on it runs on from there.
class Clock
{
public:
    QDateTime now() const { return QDateTime::currentDateTimeUtc().addMSecs(m_ahead); }
    void set(const QDateTime &now) { m_ahead = QDateTime::currentDateTimeUtc().msecsTo(now); }
    void reset() { m_ahead = 0; }

private:
    qint64 m_ahead = 0;
};

// Times are stored and sent in this one form, which sorts as text.
inline std::string timeText(const QDateTime &time)
{
    return time.toUTC().toString(u"yyyy-MM-ddTHH:mm:ss.zzzZ"_s).toStdString();
}

inline QDateTime timeFromText(const std::string &text)
{
    return QDateTime::fromString(QString::fromStdString(text), Qt::ISODateWithMs).toUTC();
}
