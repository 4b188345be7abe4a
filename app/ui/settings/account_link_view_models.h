#pragma once
#include "platform/state/action.h"
#include "platform/state/provider_watcher.h"
#include "platform/state/reply.h"

// Linking a Google or Apple account takes two steps. First that company vouches for the user; then a sheet asks for the
// password of the Tamiro account, and the backend links the two.

class GoogleLinkStart : public ActionNotifier
{
    Q_OBJECT
public:
    Q_INVOKABLE Reply start();

private:
    Task<> askGoogle();
};

class AppleLinkStart : public ActionNotifier
{
    Q_OBJECT
public:
    Q_INVOKABLE Reply start();

private:
    Task<> askApple();
};

class GoogleLinkViewModel : public ActionNotifier
{
    Q_OBJECT
public:
    // `proof` is the identity token. Tells why it fails, unless the password's field does.
    Q_INVOKABLE Reply submit(const QString &password, const QVariant &proof);

private:
    Task<> link(QString password, QString idToken);
};

class AppleLinkViewModel : public ActionNotifier
{
    Q_OBJECT
public:
    // `proof` is an AppleCredential.
    Q_INVOKABLE Reply submit(const QString &password, const QVariant &proof);

private:
    Task<> link(QString password, QVariant proof);
};

extern const NotifierProvider<GoogleLinkStart> googleLinkStartProvider;
extern const NotifierProvider<AppleLinkStart> appleLinkStartProvider;
extern const NotifierProvider<GoogleLinkViewModel> googleLinkViewModelProvider;
extern const NotifierProvider<AppleLinkViewModel> appleLinkViewModelProvider;

PROVIDER_WATCHER(GoogleLinkStartAction, googleLinkStartProvider);
PROVIDER_WATCHER(AppleLinkStartAction, appleLinkStartProvider);
PROVIDER_WATCHER(GoogleLinkAction, googleLinkViewModelProvider);
PROVIDER_WATCHER(AppleLinkAction, appleLinkViewModelProvider);
