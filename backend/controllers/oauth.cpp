#include "backend/accounts/identities.h"
#include "backend/server/routes.h"

static Reply signInWithGoogle(Call &call) { return signInWith(call, google); }
static Reply signInWithApple(Call &call) { return signInWith(call, apple); }
static Reply linkGoogle(Call &call) { return linkWith(call, google); }
static Reply linkApple(Call &call) { return linkWith(call, apple); }

static const Routes routes{{"POST", "/v1/auth/google/signin", signInWithGoogle, For::Everybody},
                           {"POST", "/v1/auth/apple/signin", signInWithApple, For::Everybody},
                           {"POST", "/v1/profile/google-link", linkGoogle},
                           {"POST", "/v1/profile/apple-link", linkApple}};
