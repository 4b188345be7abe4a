#pragma once
#include "platform/state/failure.h"

#include <QVariantMap>

// What a Failure of signing in or up means to the user: the text to show in the present language, and the few
// facts that screens go by. A failure that isn't the backend's answer gets the general text.
//
//     login.notifier.submit(…).then(screen, null, failure => … AuthError.loginErrorMessage(failure) …)
class AuthError : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
public:
    Q_INVOKABLE static QString loginErrorMessage(const QVariant &failure);
    Q_INVOKABLE static bool isEmailNotVerified(const QVariant &failure);

    // The backend's message for each field that it refused.
    Q_INVOKABLE static QVariantMap signupFieldErrors(const QVariant &failure);
    Q_INVOKABLE static QString signupErrorMessage(const QVariant &failure);

    static QString passwordResetErrorMessage(const QVariant &failure);
    static QString resendVerificationErrorMessage(const QVariant &failure);
    Q_INVOKABLE static QString googleSignInErrorMessage();
    Q_INVOKABLE static QString appleSignInErrorMessage();
};
