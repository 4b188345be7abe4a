#include "app/routing/router.h"

constinit const Provider<std::shared_ptr<Router>> routerProvider{
    [](Ref) { return std::make_shared<Router>([](const QString &) { return QString(); }); }};
