#include "backend/accounts/identities.h"
#include "backend/accounts/account.h"
#include "backend/server/sessions.h"

const IdentityProvider google{"google_id", "idToken", "INVALID_GOOGLE_TOKEN", "GOOGLE_ACCOUNT_IN_USE", 401};
// A 401 would make the caller renew a session that it doesn't have.
const IdentityProvider apple{"apple_id", "identityToken", "INVALID_APPLE_TOKEN", "APPLE_ACCOUNT_IN_USE", 400};

static std::string addressIn(Call &call, const IdentityProvider &provider, int refusal)
{
    const std::string token = call.body.text(provider.tokenField);
    if (!token.starts_with("dev:") || token.find('@') == std::string::npos)
        throw Refusal(refusal, provider.invalidToken);
    return token.substr(4);
}

static std::optional<std::string> ownerOf(Call &call, const IdentityProvider &provider, const std::string &address)
{
    const auto user = call.db.first(std::string("select id from users where ") + provider.column + " = ?", address);
    return user ? std::optional(user->text("id")) : std::nullopt;
}

Reply signInWith(Call &call, const IdentityProvider &provider)
{
    const std::string address = addressIn(call, provider, provider.refusedSignIn);
    std::string id = ownerOf(call, provider, address).value_or("");
    if (id.empty()) {
        // An account with a password is linked from its profile, where the password is asked for.
        if (call.db.first("select 1 from users where email = ?", address))
            throw Refusal(409, provider.accountInUse);
        id = newId();
        call.db.run(std::string("insert into users (id, email, email_verified, created_at, ") + provider.column +
                        ") values (?, ?, 1, ?, ?)",
                    id, address, call.now(), address);
    }
    return withSession(call, id, accountJson(call.db, id));
}

Reply linkWith(Call &call, const IdentityProvider &provider)
{
    requireCurrentPassword(call);
    const std::string address = addressIn(call, provider, 400);
    if (ownerOf(call, provider, address).value_or(call.userId) != call.userId)
        throw Refusal(409, provider.accountInUse);
    call.db.run(std::string("update users set ") + provider.column + " = ? where id = ?", address, call.userId);
    return accountJson(call.db, call.userId);
}
