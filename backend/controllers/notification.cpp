#include "backend/server/routes.h"

static const Schema schema{R"(
create table if not exists push_tokens (
    token text primary key,
    user_id text not null references users(id) on delete cascade,
    platform text not null,
    locale text not null
);
)"};

// A device has one token, which goes with whoever signed in last.
static Reply registerToken(Call &call)
{
    call.db.run("insert or replace into push_tokens (token, user_id, platform, locale) values (?, ?, ?, ?)",
                call.body.text("token"), call.userId, call.body.text("platform"), call.body.text("locale"));
    return Json{{"ok", true}};
}

static Reply unregisterToken(Call &call)
{
    call.db.run("delete from push_tokens where token = ? and user_id = ?", call.query("token"), call.userId);
    return Reply::nothing();
}

static const Routes routes{{"POST", "/v1/notifications/push-tokens", registerToken},
                           {"DELETE", "/v1/notifications/push-tokens", unregisterToken}};
