#pragma once
#include "app/data/auth/auth_controller.h"
#include "app/data/auth/jlpt_level.h"
#include "app/native/apple_auth.h"
#include "app/ui/auth/auth_view_models.h"

// The providers that the entry screens watch.

class LoginAction : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    LoginAction() : ProviderWatcher(watching(loginViewModelProvider)) {}
};

class RestoreSessionAction : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    RestoreSessionAction() : ProviderWatcher(watching(restoreSessionViewModelProvider)) {}
};

class SignupAction : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    SignupAction() : ProviderWatcher(watching(signupViewModelProvider)) {}
};

class ForgotPasswordAction : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    ForgotPasswordAction() : ProviderWatcher(watching(forgotPasswordViewModelProvider)) {}
};

class ConsentAction : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    ConsentAction() : ProviderWatcher(watching(consentViewModelProvider)) {}
};

class SignOutAction : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    SignOutAction() : ProviderWatcher(watching(signOutViewModelProvider)) {}
};

class ConsentLevel : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    ConsentLevel() : ProviderWatcher(watching(profileLevelProvider)) {}
};

class GoogleSignInAction : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    GoogleSignInAction() : ProviderWatcher(watching(googleSignInViewModelProvider)) {}
};

class AppleSignInAction : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    AppleSignInAction() : ProviderWatcher(watching(appleSignInViewModelProvider)) {}
};

class GoogleAuthAvailable : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    GoogleAuthAvailable() : ProviderWatcher(watching(googleAuthAvailableProvider)) {}
};

class AppleAuthAvailable : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    AppleAuthAvailable() : ProviderWatcher(watching(appleAuthAvailableProvider)) {}
};

class AppleSignInSupported : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    AppleSignInSupported() : ProviderWatcher(watching(appleSignInSupportedProvider)) {}
};

// Who is signed in: an AuthState.
class SignedIn : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    SignedIn() : ProviderWatcher(watching(authControllerProvider)) {}
};
