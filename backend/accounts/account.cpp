#include "backend/accounts/account.h"
#include "backend/accounts/passwords.h"

#include <algorithm>

Json accountJson(Database &db, const std::string &userId)
{
    const auto user = db.first("select * from users where id = ?", userId);
    if (!user)
        throw notFound("the user");
    return {{"appleLinked", !user->isNull("apple_id")},
            {"avatarUrl", user->json("avatar_url")},
            {"consentRequired", user->isNull("terms_agreed_at") || user->isNull("privacy_agreed_at")},
            {"email", user->text("email")},
            {"emailVerified", user->flag("email_verified")},
            {"googleLinked", !user->isNull("google_id")},
            {"id", userId},
            {"nickname", user->json("nickname")},
            {"passwordSet", !user->isNull("password_hash")}};
}

void requireCurrentPassword(Call &call)
{
    const auto hash =
        call.db.first("select password_hash from users where id = ?", call.userId)->optionalText("password_hash");
    if (hash && !passwordFits(call.body.optionalText("currentPassword").value_or(""), *hash))
        throw Refusal(400, "INVALID_CURRENT_PASSWORD");
}

bool isGoodPassword(const std::string &password)
{
    const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    return QString::fromStdString(password).size() >= 8 && std::ranges::any_of(password, isLetter) &&
           std::ranges::any_of(password, isDigit);
}

void requireGoodPassword(Call &call, const std::string &field)
{
    if (isGoodPassword(call.body.text(field)))
        return;
    const std::string message = call.korean() ? "영문자와 숫자를 포함하여 8자 이상이어야 해요"
                                              : "Use at least 8 characters with letters and numbers";
    throw Refusal(400, "INVALID_PASSWORD", message, Json{{field, message}});
}
