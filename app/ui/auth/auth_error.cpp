#include "app/ui/auth/auth_error.h"

#include "app/data/services/api_failure.h"
#include "l10n/texts.h"

static ApiFailure answerOf(const QVariant &failure)
{
    return apiFailureOf(failure.value<Failure>().cause()).value_or(ApiFailure());
}

QString AuthError::loginErrorMessage(const QVariant &failure)
{
    return answerOf(failure).statusCode == 401 ? textOf("auth.loginInvalid") : textOf("auth.loginFailed");
}

bool AuthError::isEmailNotVerified(const QVariant &failure)
{
    const ApiFailure answer = answerOf(failure);
    return answer.statusCode == 403 && answer.code == u"EMAIL_NOT_VERIFIED"_s;
}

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
