#include "backend/server/routes.h"

// Lists of shared things leave out what a blocked user shares.
static const Schema schema{R"(
create table if not exists blocked_users (
    user_id text not null references users(id) on delete cascade,
    blocked_id text not null references users(id) on delete cascade,
    primary key (user_id, blocked_id)
);
)"};

static Reply block(Call &call)
{
    const std::string blocked = call.path("userId");
    if (!call.db.first("select 1 from users where id = ?", blocked))
        throw notFound("the user");
    if (blocked == call.userId)
        throw Refusal(400, "INVALID_REQUEST", "nobody can block themselves");
    call.db.run("insert or ignore into blocked_users (user_id, blocked_id) values (?, ?)", call.userId, blocked);
    return Reply::nothing();
}

static const Routes routes{{"POST", "/v1/users/{userId}/block", block}};
