#include "app/ui/auth/auth_error.h"

#include "app/data/services/api_failure.h"
#include "l10n/texts.h"

static ApiFailure answerOf(const QVariant &failure)
{
    return apiFailureOf(failure.value<Failure>().cause()).value_or(ApiFailure());
}

static bool isRefusal(const QVariant &failure, int status, const char *code)
{
    const ApiFailure answer = answerOf(failure);
    return answer.statusCode == status && answer.code == QLatin1String(code);
}

QString AuthError::loginErrorMessage(const QVariant &failure)
{
    return answerOf(failure).statusCode == 401 ? textOf("auth.loginInvalid") : textOf("auth.loginFailed");
}

bool AuthError::isEmailNotVerified(const QVariant &failure) { return isRefusal(failure, 403, "EMAIL_NOT_VERIFIED"); }

QVariantMap AuthError::signupFieldErrors(const QVariant &failure)
{
    const ApiFailure answer = answerOf(failure);
    QVariantMap messages;
    if (answer.statusCode == 400) {
        for (const auto &[field, message] : answer.errors)
            messages.insert(field, message);
    }
    return messages;
}

QString AuthError::signupErrorMessage(const QVariant &failure)
{
    const ApiFailure answer = answerOf(failure);
    if (answer.statusCode == 409)
        return textOf("auth.emailTaken");
    if (answer.statusCode == 400 && !answer.errors.isEmpty())
        return answer.errors.first().second;
    if (answer.statusCode == 400 && !answer.detail.isEmpty())
        return answer.detail;
    return textOf("auth.signupFailed");
}

QString AuthError::passwordResetErrorMessage(const QVariant &failure)
{
    return answerOf(failure).statusCode == 429 ? textOf("auth.passwordResetRateLimited")
                                               : textOf("auth.passwordResetFailed");
}

QString AuthError::resendVerificationErrorMessage(const QVariant &failure)
{
    return answerOf(failure).statusCode == 429 ? textOf("auth.verifyResendRateLimited")
                                               : textOf("auth.verifyResendFailed");
}

QString AuthError::googleSignInErrorMessage() { return textOf("auth.googleSignInFailed"); }

QString AuthError::appleSignInErrorMessage() { return textOf("auth.appleSignInFailed"); }

QString AuthError::changePasswordFieldError(const QVariant &failure)
{
    return isRefusal(failure, 400, "INVALID_CURRENT_PASSWORD") ? textOf("password.invalidCurrent") : QString();
}

QString AuthError::googleLinkFieldError(const QVariant &failure)
{
    return isRefusal(failure, 400, "INVALID_CURRENT_PASSWORD") ? textOf("settings.profile.passwordIncorrect")
                                                               : QString();
}

static bool isGoogleTokenRefused(const QVariant &failure) { return isRefusal(failure, 400, "INVALID_GOOGLE_TOKEN"); }
static bool isGoogleAccountInUse(const QVariant &failure) { return isRefusal(failure, 409, "GOOGLE_ACCOUNT_IN_USE"); }
static bool isAppleTokenRefused(const QVariant &failure) { return isRefusal(failure, 400, "INVALID_APPLE_TOKEN"); }
static bool isAppleAccountInUse(const QVariant &failure) { return isRefusal(failure, 409, "APPLE_ACCOUNT_IN_USE"); }

QString AuthError::googleLinkErrorMessage(const QVariant &failure)
{
    if (isGoogleTokenRefused(failure))
        return textOf("settings.profile.googleAuthExpired");
    return isGoogleAccountInUse(failure) ? textOf("settings.profile.googleAccountInUse")
                                         : textOf("settings.profile.googleLinkFailed");
}

bool AuthError::googleLinkShouldCloseSheet(const QVariant &failure)
{
    return isGoogleTokenRefused(failure) || isGoogleAccountInUse(failure);
}

QString AuthError::appleLinkErrorMessage(const QVariant &failure)
{
    if (isAppleTokenRefused(failure))
        return textOf("settings.profile.appleAuthExpired");
    return isAppleAccountInUse(failure) ? textOf("settings.profile.appleAccountInUse")
                                        : textOf("settings.profile.appleLinkFailed");
}

bool AuthError::appleLinkShouldCloseSheet(const QVariant &failure)
{
    return isAppleTokenRefused(failure) || isAppleAccountInUse(failure);
}
