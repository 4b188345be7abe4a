#include "app/native/apple_auth.h"

namespace {

// The desktop has no facility for it: every attempt fails.
class AppleAuthClientImpl : public AppleAuthClient
{
public:
    Task<std::optional<AppleCredential>> signIn() override
    {
        return Task<std::optional<AppleCredential>>::failed(
            std::make_exception_ptr(std::runtime_error("this platform offers no Apple sign-in")));
    }
};

} // namespace

constinit const Provider<std::shared_ptr<AppleAuthClient>> appleAuthClientProvider{
    [](Ref) -> std::shared_ptr<AppleAuthClient> { return std::make_shared<AppleAuthClientImpl>(); }};
constinit const Provider<bool> appleSignInSupportedProvider{[](Ref) { return false; }};
