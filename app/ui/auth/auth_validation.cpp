#include "app/ui/auth/auth_validation.h"

#include <QRegularExpression>

#include <algorithm>

bool AuthValidation::isValidEmail(const QString &text)
{
    // Without the Unicode properties, \s would let an ideographic space pass.
    static const QRegularExpression pattern(u"\\A[^@\\s]+@[^@\\s]+\\.[^@\\s]+\\z"_s,
                                            QRegularExpression::UseUnicodePropertiesOption);
    return pattern.match(text.trimmed()).hasMatch();
}

bool AuthValidation::isValidPassword(const QString &text)
{
    const auto isLetter = [](QChar c) { return (c >= u'A' && c <= u'Z') || (c >= u'a' && c <= u'z'); };
    const auto isDigit = [](QChar c) { return c >= u'0' && c <= u'9'; };
    return text.size() >= 8 && std::ranges::any_of(text, isLetter) && std::ranges::any_of(text, isDigit);
}

bool AuthValidation::canSubmitLogin(const QString &email, const QString &password)
{
    return isValidEmail(email) && !password.isEmpty();
}

bool AuthValidation::canSubmitSignup(const QString &email, const QString &password, const QString &confirmation,
                                     bool privacyAgreed, bool termsAgreed)
{
    return isValidEmail(email) && isValidPassword(password) && confirmation == password && privacyAgreed && termsAgreed;
}
