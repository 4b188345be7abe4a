#include "app/routing/route.h"

#include <QUrl>

std::optional<RouteMatch> matchRoute(const Route &route, const QString &path)
{
    const QStringList pattern = route.path.split(u'/');
    const QStringList segments = path.split(u'/');
    if (pattern.size() != segments.size())
        return {};
    RouteMatch match{path, {}, {}, {}};
    for (int i = 0; i < pattern.size(); ++i) {
        if (pattern[i].startsWith(u':') && !segments[i].isEmpty())
            match.parameters.insert(pattern[i].mid(1), QUrl::fromPercentEncoding(segments[i].toUtf8()));
        else if (pattern[i] != segments[i])
            return {};
    }
    return match;
}
