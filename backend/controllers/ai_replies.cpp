#include "backend/feedback/sent_items.h"
#include "backend/server/routes.h"

// What users think of the assistant's replies: ratings and reports.
static const Schema schema{R"(
create table if not exists ai_ratings (
    user_id text not null references users(id) on delete cascade,
    message_id text not null,
    rating text not null,
    primary key (user_id, message_id)
);
)"};

static Reply listRatings(Call &call)
{
    Json ratings = Json::array();
    for (const Row &row : call.db.rows("select message_id, rating from ai_ratings where user_id = ?", call.userId))
        ratings.push_back({{"messageId", row.text("message_id")}, {"rating", row.text("rating")}});
    return ratings;
}

static Reply rate(Call &call)
{
    const std::string rating = call.body.text("rating"), message = call.path("messageId");
    if (rating != "helpful" && rating != "unhelpful")
        throw Refusal(400, "INVALID_REQUEST", "unknown rating", Json{{"rating", "is unknown"}});
    call.db.run("insert or replace into ai_ratings (user_id, message_id, rating) values (?, ?, ?)", call.userId,
                message, rating);
    return Json{{"messageId", message}, {"rating", rating}};
}

static Reply removeRating(Call &call)
{
    call.db.run("delete from ai_ratings where user_id = ? and message_id = ?", call.userId, call.path("messageId"));
    return Reply::nothing();
}

static Reply report(Call &call)
{
    for (const char *key : {"engine", "messageId", "response"})
        call.body.text(key);
    keepSentItem(call, {.kind = "ai_response",
                        .subject = call.body.optionalText("question"),
                        .detail = call.body.text("detail"),
                        .note = call.body.text("note")});
    return Reply::nothing();
}

static const Routes routes{{"GET", "/v1/ai/feedback", listRatings},
                           {"PUT", "/v1/ai/feedback/{messageId}", rate},
                           {"DELETE", "/v1/ai/feedback/{messageId}", removeRating},
                           {"POST", "/v1/ai/reports", report}};
