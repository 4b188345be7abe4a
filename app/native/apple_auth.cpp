#include "app/native/apple_auth.h"

// The desktop has no facility for it: every attempt fails.
Task<std::optional<AppleCredential>> AppleAuthClient::signIn()
{
    return Task<std::optional<AppleCredential>>::failed(
        std::make_exception_ptr(std::runtime_error("this platform offers no Apple sign-in")));
}

constinit const Provider<std::shared_ptr<AppleAuthClient>> appleAuthClientProvider{
    [](Ref) { return std::make_shared<AppleAuthClient>(); }};
constinit const Provider<bool> appleSignInSupportedProvider{[](Ref) { return false; }};
