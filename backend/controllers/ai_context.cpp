#include "backend/server/routes.h"
#include "backend/study/day_report.h"
#include "backend/study/quiz_settings.h"

// What the assistant may know of a learner's quizzes.
static const Schema schema{R"(
create table if not exists ai_contexts (
    user_id text not null references users(id) on delete cascade,
    session_key text not null,
    context text not null,
    primary key (user_id, session_key)
);
)"};

static Reply bindContext(Call &call)
{
    const std::string scope = call.body.text("scope"), key = call.body.text("sessionKey");
    if (scope != "general" && scope != "word" && scope != "wordbook" && scope != "quiz")
        throw Refusal(400, "INVALID_REQUEST", "unknown scope", Json{{"scope", "is unknown"}});
    const Json context{{"quizSessionId", orNull(call.body.optionalText("quizSessionId"))},
                       {"scope", scope},
                       {"sessionKey", key},
                       {"wordId", orNull(call.body.optionalText("wordId"))},
                       {"wordbookId", orNull(call.body.optionalText("wordbookId"))}};
    call.db.run("insert or replace into ai_contexts (user_id, session_key, context) values (?, ?, ?)", call.userId, key,
                context.dump());
    return context;
}

static Reply listMistakes(Call &call)
{
    const long long limit = std::clamp(call.queryInteger("limit", 20), 1LL, 100LL);
    const long long offset = call.queryInteger("offset", 0);
    Json mistakes = Json::array(), next = nullptr;
    for (const Row &row : call.db.rows("select word_id, max(place), sum(quality <= 2) as incorrect, count(*) as total "
                                       "from ratings where user_id = ? group by entry_id having incorrect > 0 "
                                       "order by incorrect desc, entry_id limit ? offset ?",
                                       call.userId, limit + 1, offset)) {
        if (static_cast<long long>(mistakes.size()) == limit) {
            next = offset + limit;
            break;
        }
        mistakes.push_back({{"incorrect", row.integer("incorrect")},
                            {"total", row.integer("total")},
                            {"word", ratedWord(call, row.text("word_id"))}});
    }
    return Json{{"mistakes", mistakes}, {"nextOffset", next}};
}

static Reply listSessions(Call &call)
{
    Json sessions = Json::array();
    for (const Row &row :
         call.db.rows("select study_day, sum(quality <= 2) as incorrect, count(*) as total from ratings "
                      "where user_id = ? and study_day < ? group by study_day order by study_day desc "
                      "limit ?",
                      call.userId, call.query("before").value_or("9999"),
                      std::clamp(call.queryInteger("limit", 20), 1LL, 100LL))) {
        const std::string day = row.text("study_day");
        sessions.push_back({{"id", quizSessionId(call.userId, day)},
                            {"incorrect", row.integer("incorrect")},
                            {"studyDate", day},
                            {"total", row.integer("total")}});
    }
    return Json{{"sessions", sessions}};
}

static Json sessionOn(Call &call, const std::string &day)
{
    return {{"detail", dayReport(call, day)}, {"id", quizSessionId(call.userId, day)}};
}

static Reply getSession(Call &call)
{
    const std::string today = currentStudyDay(call);
    for (const Row &row :
         call.db.rows("select distinct study_day from ratings where user_id = ? union select ?", call.userId, today)) {
        if (quizSessionId(call.userId, row.text("study_day")) == call.path("id"))
            return sessionOn(call, row.text("study_day"));
    }
    throw notFound("the quiz session");
}

// Today has a session before its first rating has arrived.
static Reply resolveSession(Call &call)
{
    const std::string day = call.path("date");
    if (day != currentStudyDay(call) &&
        !call.db.first("select 1 from ratings where user_id = ? and study_day = ?", call.userId, day))
        throw notFound("a quiz session of this day");
    return sessionOn(call, day);
}

static const Routes routes{{"POST", "/v1/ai/contexts", bindContext},
                           {"GET", "/v1/ai/quiz-mistakes", listMistakes},
                           {"GET", "/v1/ai/quiz-sessions", listSessions},
                           {"GET", "/v1/ai/quiz-sessions/{id}", getSession},
                           {"POST", "/v1/ai/quiz-sessions/by-date/{date}", resolveSession}};
