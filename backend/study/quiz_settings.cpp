#include "backend/study/quiz_settings.h"
#include "backend/server/routes.h"
#include "backend/study/study_day.h"
#include "backend/study/study_words.h"

static const Schema schema{R"(
create table if not exists quiz_settings (
    user_id text primary key references users(id) on delete cascade,
    changes text not null
);
)"};

static const Json defaults{{"cardDirection", "JA_TO_KO"},  {"cardMixMode", "random"},     {"exampleQuizEnabled", false},
                           {"exampleQuizRatio", 0},        {"followUpHours", 0},          {"jlptFilter", nullptr},
                           {"leechThreshold", 8},          {"maxReviewsPerDay", 100},     {"newCardOrder", "random"},
                           {"newCardRatio", 20},           {"newMixMode", "auto"},        {"newPerDay", 10},
                           {"notificationEnabled", false}, {"notificationHour", 4},       {"notificationMinute", 0},
                           {"priorityFilter", nullptr},    {"sessionSize", 20},           {"timeLimitSeconds", 0},
                           {"wordbookIds", Json::array()}, {"writingQuizEnabled", false}, {"writingQuizRatio", 0}};

struct Range
{
    long long least, most;
};
static const std::map<std::string, Range> ranges{
    {"exampleQuizRatio", {0, 100}}, {"followUpHours", {0, 23}},       {"jlptFilter", {0, 5}},
    {"leechThreshold", {1, 1000}},  {"maxReviewsPerDay", {0, 10000}}, {"newCardRatio", {0, 100}},
    {"newPerDay", {0, 10000}},      {"notificationHour", {0, 23}},    {"notificationMinute", {0, 59}},
    {"priorityFilter", {0, 10}},    {"sessionSize", {1, 10000}},      {"timeLimitSeconds", {0, 3600}},
    {"writingQuizRatio", {0, 100}}};

QuizSettings quizSettings(Database &db, const std::string &userId)
{
    Json values = defaults;
    if (const auto row = db.first("select changes from quiz_settings where user_id = ?", userId))
        values.update(row->parsed("changes"));
    return {values};
}

std::string currentStudyDay(Call &call)
{
    return studyDayOf(call.clock.now(), quizSettings(call.db, call.userId).dayStartMinutes());
}

static Reply getSettings(Call &call)
{
    Json reply = quizSettings(call.db, call.userId).values;
    reply["unavailableWordbookIds"] = Json::array();
    for (const Json &id : reply.at("wordbookIds")) {
        if (!mayStudyWordbook(call.db, call.userId, id))
            reply["unavailableWordbookIds"].push_back(id);
    }
    reply["userId"] = call.userId;
    return reply;
}

static Json checked(const Fields &body, const std::string &key, const Json &present)
{
    if (present.is_array())
        return body.texts(key);
    if (present.is_boolean())
        return body.flag(key);
    if (present.is_string())
        return body.text(key);
    const long long value = body.integer(key);
    const Range range = ranges.at(key);
    if (value < range.least || value > range.most)
        throw Refusal(400, "INVALID_REQUEST", key + " is out of range", Json{{key, "is out of range"}});
    return value;
}

// Null leaves a setting as it is. A filter is cleared by 0.
static Reply updateSettings(Call &call)
{
    Json values = quizSettings(call.db, call.userId).values;
    for (const auto &[key, standard] : defaults.items()) {
        if (!call.body.has(key))
            continue;
        values[key] = checked(call.body, key, standard);
        if (standard.is_null() && values[key] == 0)
            values[key] = nullptr;
    }
    call.db.run("insert or replace into quiz_settings (user_id, changes) values (?, ?)", call.userId, values.dump());
    return getSettings(call);
}

static const Routes routes{{"GET", "/v1/study/settings", getSettings}, {"PATCH", "/v1/study/settings", updateSettings}};
