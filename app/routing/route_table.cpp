#include "app/routing/route.h"

const std::vector<Route> &routeTable()
{
    static const std::vector<Route> routes{};
    return routes;
}
