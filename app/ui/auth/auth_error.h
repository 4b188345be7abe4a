#pragma once
#include "platform/state/failure.h"

#include <QVariantMap>

// What a failure of an operation on accounts means to the user: the text to show in the present language, and the few
// facts that screens go by. A failure that isn't the backend's answer gets the general text.
//
//     login.notifier.submit(…).then(screen, null, failure => … AuthError.loginErrorMessage(failure) …)
class AuthError : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
public:
    Q_INVOKABLE static QString loginErrorMessage(const Failure &failure);
    Q_INVOKABLE static bool isEmailNotVerified(const Failure &failure);

    // The backend's message for each field that it refused.
    Q_INVOKABLE static QVariantMap signupFieldErrors(const Failure &failure);
    Q_INVOKABLE static QString signupErrorMessage(const Failure &failure);

    Q_INVOKABLE static QString passwordResetErrorMessage(const Failure &failure);
    Q_INVOKABLE static QString resendVerificationErrorMessage(const Failure &failure);
    Q_INVOKABLE static QString googleSignInErrorMessage();
    Q_INVOKABLE static QString appleSignInErrorMessage();

    // The functions of a single field give an empty text when the failure isn't about that field.
    Q_INVOKABLE static QString changePasswordFieldError(const Failure &failure);
    Q_INVOKABLE static QString changePasswordErrorMessage();
    Q_INVOKABLE static QString avatarUploadErrorMessage(const Failure &failure);

    // The password field of the sheets that link either account.
    Q_INVOKABLE static QString googleLinkFieldError(const Failure &failure);
    Q_INVOKABLE static QString googleLinkErrorMessage(const Failure &failure);
    Q_INVOKABLE static bool googleLinkShouldCloseSheet(const Failure &failure);
    Q_INVOKABLE static QString appleLinkErrorMessage(const Failure &failure);
    Q_INVOKABLE static bool appleLinkShouldCloseSheet(const Failure &failure);
};
