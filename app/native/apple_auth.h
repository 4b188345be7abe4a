#pragma once
#include "api/account.h"
#include "platform/state/provider.h"

struct AppleCredential
{
    AppleIdentityToken identityToken;
    AppleAuthorizationCode authorizationCode;
};

// Asks the operating system who the user is at Apple.
class AppleAuthClient : public KeptAlive
{
public:
    // Nothing when the user changed their mind, or when Apple vouches for nobody.
    Task<std::optional<AppleCredential>> signIn();
};

extern const Provider<std::shared_ptr<AppleAuthClient>> appleAuthClientProvider;
// Whether to offer it at all.
extern const Provider<bool> appleSignInSupportedProvider;
