#include "app/data/auth/auth_repository.h"

#include "api/tamiro_api_client.h"
#include "app/data/api/tamiro_api.h"

AuthRepository::AuthRepository(const TamiroApiClient &api)
    : m_auth(api.authController()), m_google(api.googleOAuthController()), m_apple(api.appleOAuthController())
{}

Task<AuthUserResponse> AuthRepository::login(const QString &email, const QString &password) const
{
    return m_auth->login({.email = email, .password = password});
}

Task<FlagMap> AuthRepository::signup(const QString &email, int jlptLevel, const QString &password) const
{
    return m_auth->signup(
        {.email = email, .jlptLevel = jlptLevel, .password = password, .privacyAgreed = true, .termsAgreed = true});
}

Task<AuthUserResponse> AuthRepository::me() const { return m_auth->me(); }

Task<> AuthRepository::logout() const { return m_auth->logout(); }

Task<AuthUserResponse> AuthRepository::changePassword(const std::optional<QString> &currentPassword,
                                                      const QString &newPassword) const
{
    return m_auth->changePassword({.currentPassword = currentPassword, .newPassword = newPassword});
}

Task<FlagMap> AuthRepository::requestPasswordReset(const QString &email) const
{
    return m_auth->passwordResetRequest({.email = email});
}

Task<FlagMap> AuthRepository::resendVerification(const QString &email) const
{
    return m_auth->resendVerification({.email = email});
}

Task<AuthUserResponse> AuthRepository::googleSignIn(const QString &idToken) const
{
    return m_google->signIn({.idToken = idToken});
}

Task<AuthUserResponse> AuthRepository::appleSignIn(AppleIdentityToken token, AppleAuthorizationCode code) const
{
    return m_apple->signInWithApple({.authorizationCode = std::move(code), .identityToken = std::move(token)});
}

constinit const Provider<std::shared_ptr<AuthRepository>> authRepositoryProvider{
    [](Ref ref) { return std::make_shared<AuthRepository>(*ref.watch(tamiroApiProvider)); }};
