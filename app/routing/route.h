#pragma once
#include <QHash>
#include <QQmlEngine>
#include <QUrlQuery>
#include <QVariantMap>

#include <functional>
#include <optional>
#include <vector>

namespace Tab {
Q_NAMESPACE
QML_ELEMENT
enum Value { Words, Wordbooks, Assistant, Quiz, Settings, GameReading };
Q_ENUM_NS(Value)
} // namespace Tab

// A location taken apart by the route it matched.
struct RouteMatch
{
    QString path;
    QHash<QString, QString> parameters; // decoded
    QUrlQuery query;
    QVariant extra; // an object handed over beside the location
};

struct Route
{
    // Where the screen is shown: alone, inside the tab shell in a tab's own stack, or over the tab shell.
    enum class Place { Alone, InTab, OverTabs };

    QString path;   // ":name" stands for one segment
    QString screen; // "Module/Type", such as "Words/WordsScreen"
    Place place = Place::Alone;
    Tab::Value tab = {};                                            // of Place::InTab and Place::OverTabs
    std::function<QVariantMap(const RouteMatch &)> properties = {}; // what the screen is created with
    std::function<QString(const RouteMatch &)> redirect = {};       // another location, or nothing
};

// All routes, in matching order: a named child stands before a ":parameter" that would match it too.
const std::vector<Route> &routeTable();

std::optional<RouteMatch> matchRoute(const Route &route, const QString &path);
