#include "app/ui/settings/account_link_view_models.h"

#include "api/profile_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/auth/auth_controller.h"
#include "app/native/apple_auth.h"
#include "app/native/google_auth.h"
#include "app/ui/core/overlays.h"
#include "app/ui/settings/account_error.h"

static void askForPassword(const Ref &ref, const char *sheet, const QVariant &proof)
{
    if (ref.mounted()) // otherwise the profile page is gone
        ref.read(overlaysProvider)
            ->showTamiroBottomSheet({qmlType(u"Tamiro.Settings"_s, QLatin1String(sheet)), {{u"proof"_s, proof}}}, true)
            .detach();
}

Reply GoogleLinkStart::start()
{
    return run([this] { return askGoogle(); });
}

Task<> GoogleLinkStart::askGoogle()
{
    const auto token = co_await ref.read(googleAuthClientProvider)->signIn();
    if (token)
        askForPassword(ref, "GoogleLinkSheet", *token);
}

Reply AppleLinkStart::start()
{
    return run([this] { return askApple(); });
}

Task<> AppleLinkStart::askApple()
{
    const auto credential = co_await ref.read(appleAuthClientProvider)->signIn();
    if (credential)
        askForPassword(ref, "AppleLinkSheet", QVariant::fromValue(*credential));
}

Reply GoogleLinkViewModel::submit(const QString &password, const QVariant &proof)
{
    const auto linking = run([=, this] { return link(password, proof.toString()); });
    return orToldByField(ref, linking, &AccountError::googleLinkFieldError, &AccountError::googleLinkErrorMessage);
}

Task<> GoogleLinkViewModel::link(QString password, QString idToken)
{
    co_await ref.read(tamiroApiProvider)
        ->profileController()
        ->linkGoogle({.currentPassword = password, .idToken = idToken});
    co_await ref.notifier(authControllerProvider).loadSession();
}

Reply AppleLinkViewModel::submit(const QString &password, const QVariant &proof)
{
    const auto linking = run([=, this] { return link(password, proof); });
    return orToldByField(ref, linking, &AccountError::googleLinkFieldError, &AccountError::appleLinkErrorMessage);
}

Task<> AppleLinkViewModel::link(QString password, QVariant proof)
{
    const auto credential = proof.value<AppleCredential>();
    co_await ref.read(tamiroApiProvider)
        ->profileController()
        ->linkApple({.authorizationCode = credential.authorizationCode,
                     .currentPassword = password,
                     .identityToken = credential.identityToken});
    co_await ref.notifier(authControllerProvider).loadSession();
}

constinit const NotifierProvider<GoogleLinkStart> googleLinkStartProvider{Life::Watched};
constinit const NotifierProvider<AppleLinkStart> appleLinkStartProvider{Life::Watched};
constinit const NotifierProvider<GoogleLinkViewModel> googleLinkViewModelProvider{Life::Watched};
constinit const NotifierProvider<AppleLinkViewModel> appleLinkViewModelProvider{Life::Watched};
