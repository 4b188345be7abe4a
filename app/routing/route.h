#pragma once
#include <QHash>
#include <QUrlQuery>
#include <QVariantMap>

#include <functional>
#include <optional>
#include <vector>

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
    enum class Place { Alone, Tab, OverTabs };

    QString path;   // ":name" stands for one segment
    QString screen; // "Module/Type", such as "Words/WordsScreen"
    Place place = Place::Alone;
    int tab = -1;                                                   // of Place::Tab and Place::OverTabs
    std::function<QVariantMap(const RouteMatch &)> properties = {}; // what the screen is created with
    std::function<QString(const RouteMatch &)> redirect = {};       // another location, or nothing
};

// All routes, in matching order: a named child stands before a ":parameter" that would match it too.
const std::vector<Route> &routeTable();

enum Tab { WordsTab, WordbooksTab, AssistantTab, QuizTab, SettingsTab, GameReadingTab };

std::optional<RouteMatch> matchRoute(const Route &route, const QString &path);
