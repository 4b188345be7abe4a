#include "app/config/app_version.h"

constinit const Provider<QString> appVersionProvider{
    [](Ref) -> QString { throw std::logic_error("overridden in main()"); }};
