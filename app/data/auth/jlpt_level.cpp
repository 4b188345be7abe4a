#include "app/data/auth/jlpt_level.h"

#include "api/profile_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/auth/auth_controller.h"

static Task<std::optional<int>> readLevel(Ref ref)
{
    const auto profile = ref.read(tamiroApiProvider)->profileController();
    try {
        co_return (co_await profile->getV1Profile()).jlptLevel;
    } catch (const std::exception &) {
        co_return std::nullopt;
    }
}

constinit const FutureProvider<std::optional<int>> profileLevelProvider{&readLevel, Life::Watched};

constinit const FutureProvider<std::optional<int>> userJlptLevelProvider{[](Ref ref) {
    return ref.watch(currentUserIdProvider).isEmpty() ? Task<std::optional<int>>::ready({}) : readLevel(ref);
}};
