#pragma once
#include "api/account_client.h"
#include "platform/state/provider.h"

class TamiroApiClient;

// The backend's operations around an account and its session.
class AuthRepository
{
public:
    explicit AuthRepository(const TamiroApiClient &api);

    Task<AuthUserResponse> login(const QString &email, const QString &password) const;
    Task<FlagMap> signup(const QString &email, int jlptLevel, const QString &password) const;
    Task<AuthUserResponse> me() const;
    Task<> logout() const;
    // Without a current password for an account that has none yet.
    Task<AuthUserResponse> changePassword(const std::optional<QString> &currentPassword,
                                          const QString &newPassword) const;
    Task<FlagMap> requestPasswordReset(const QString &email) const;
    Task<FlagMap> resendVerification(const QString &email) const;
    Task<AuthUserResponse> googleSignIn(const QString &idToken) const;
    Task<AuthUserResponse> appleSignIn(AppleIdentityToken token, AppleAuthorizationCode code) const;

private:
    const std::shared_ptr<AuthControllerClient> m_auth;
    const std::shared_ptr<GoogleOAuthControllerClient> m_google;
    const std::shared_ptr<AppleOAuthControllerClient> m_apple;
};

extern const Provider<std::shared_ptr<AuthRepository>> authRepositoryProvider;
