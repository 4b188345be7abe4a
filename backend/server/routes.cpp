#include "backend/server/routes.h"

#include <algorithm>

static std::vector<Route> &allRoutes()
{
    static std::vector<Route> all;
    return all;
}

Routes::Routes(std::initializer_list<Route> routes)
{
    allRoutes().insert(allRoutes().end(), routes.begin(), routes.end());
}

std::optional<std::map<std::string, std::string>> matchPath(const std::string &pattern, const std::string &path)
{
    const QList<QByteArray> wanted = QByteArray::fromStdString(pattern).split('/');
    const QList<QByteArray> given = QByteArray::fromStdString(path).split('/');
    if (wanted.size() != given.size())
        return {};
    std::map<std::string, std::string> values;
    for (qsizetype i = 0; i < wanted.size(); ++i) {
        if (wanted[i].startsWith('{'))
            values[wanted[i].sliced(1, wanted[i].size() - 2).toStdString()] =
                QByteArray::fromPercentEncoding(given[i]).toStdString();
        else if (wanted[i] != given[i])
            return {};
    }
    return values;
}

Routes::Match Routes::find(const std::string &method, const std::string &path)
{
    Match best;
    for (const Route &route : allRoutes()) {
        if (route.method != method)
            continue;
        auto values = matchPath(route.pattern, path);
        if (values && (!best.route || values->size() < best.path.size()))
            best = {&route, std::move(*values)};
    }
    return best;
}
