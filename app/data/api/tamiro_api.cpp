#include "app/data/api/tamiro_api.h"
#include "app/data/services/http_factory.h"

constinit const Provider<std::shared_ptr<TamiroApiClient>> tamiroApiProvider{
    [](Ref ref) { return std::make_shared<TamiroApiClient>(ref.watch(httpStackProvider).client); }};
