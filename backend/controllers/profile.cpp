#include "backend/server/routes.h"

static Reply getProfile(Call &call)
{
    const auto user = call.db.first("select * from users where id = ?", call.userId);
    return Json{{"avatarUrl", user->json("avatar_url")},
                {"jlptLevel", user->json("jlpt_level")},
                {"nickname", user->json("nickname")},
                {"studyPurpose", user->json("study_purpose")}};
}

// What is null stays as it is. The picture changes by an upload alone.
static Reply updateProfile(Call &call)
{
    const auto level = call.body.optionalInteger("jlptLevel");
    if (level && (*level < 1 || *level > 5))
        throw Refusal(400, "INVALID_REQUEST", "jlptLevel must be 1 to 5", Json{{"jlptLevel", "must be 1 to 5"}});
    call.db.run("update users set jlpt_level = coalesce(?, jlpt_level), nickname = coalesce(?, nickname), "
                "study_purpose = coalesce(?, study_purpose) where id = ?",
                level, call.body.optionalText("nickname"), call.body.optionalText("studyPurpose"), call.userId);
    return getProfile(call);
}

static const Routes routes{{"GET", "/v1/profile", getProfile}, {"PUT", "/v1/profile", updateProfile}};
