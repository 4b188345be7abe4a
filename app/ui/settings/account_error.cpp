#include "app/ui/settings/account_error.h"

#include "app/data/services/api_failure.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"

static bool isRefusal(const QVariant &failure, int status, const char *code)
{
    const auto answer = apiFailureOf(failure.value<Failure>().cause());
    return answer && answer->statusCode == status && answer->code == QLatin1String(code);
}

QString AccountError::changePasswordFieldError(const QVariant &failure)
{
    return isRefusal(failure, 400, "INVALID_CURRENT_PASSWORD") ? textOf("password.invalidCurrent") : QString();
}

QString AccountError::googleLinkFieldError(const QVariant &failure)
{
    return isRefusal(failure, 400, "INVALID_CURRENT_PASSWORD") ? textOf("settings.profile.passwordIncorrect")
                                                               : QString();
}

static bool isGoogleTokenRefused(const QVariant &failure) { return isRefusal(failure, 400, "INVALID_GOOGLE_TOKEN"); }
static bool isGoogleAccountInUse(const QVariant &failure) { return isRefusal(failure, 409, "GOOGLE_ACCOUNT_IN_USE"); }
static bool isAppleTokenRefused(const QVariant &failure) { return isRefusal(failure, 400, "INVALID_APPLE_TOKEN"); }
static bool isAppleAccountInUse(const QVariant &failure) { return isRefusal(failure, 409, "APPLE_ACCOUNT_IN_USE"); }

QString AccountError::googleLinkErrorMessage(const QVariant &failure)
{
    if (isGoogleTokenRefused(failure))
        return textOf("settings.profile.googleAuthExpired");
    return isGoogleAccountInUse(failure) ? textOf("settings.profile.googleAccountInUse")
                                         : textOf("settings.profile.googleLinkFailed");
}

bool AccountError::googleLinkShouldCloseSheet(const QVariant &failure)
{
    return isGoogleTokenRefused(failure) || isGoogleAccountInUse(failure);
}

QString AccountError::appleLinkErrorMessage(const QVariant &failure)
{
    if (isAppleTokenRefused(failure))
        return textOf("settings.profile.appleAuthExpired");
    return isAppleAccountInUse(failure) ? textOf("settings.profile.appleAccountInUse")
                                        : textOf("settings.profile.appleLinkFailed");
}

bool AccountError::appleLinkShouldCloseSheet(const QVariant &failure)
{
    return isAppleTokenRefused(failure) || isAppleAccountInUse(failure);
}

Task<> orToldByField(const Ref &ref, const Task<> &task, QString (*fieldError)(const QVariant &failure),
                     QString (*message)(const QVariant &failure))
{
    return orTold(ref.read(overlaysProvider), task, [=](const std::exception_ptr &cause) {
        const auto failure = QVariant::fromValue(Failure(cause));
        const QString ofField = fieldError(failure);
        if (ofField.isEmpty())
            return message(failure);
        return ref.mounted() ? QString() : ofField;
    });
}
