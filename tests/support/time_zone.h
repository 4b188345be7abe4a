#pragma once
#include <QByteArray>
#include <QScopeGuard>

// Moves this machine to another time zone until the returned object is destroyed.
inline auto leaveFor(const QByteArray &zone)
{
    const QByteArray home = qgetenv("TZ");
    qputenv("TZ", zone);
    return qScopeGuard([home] { qputenv("TZ", home); });
}
