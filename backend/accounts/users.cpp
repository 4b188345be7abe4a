#include "backend/accounts/users.h"
#include "backend/server/call.h"

// Whatever belongs to a user refers to this table with `on delete cascade`.
static const Schema schema{R"(
create table if not exists users (
    id text primary key,
    email text not null unique collate nocase,
    password_hash text,
    nickname text,
    avatar_url text,
    jlpt_level integer,
    study_purpose text,
    email_verified integer not null default 0,
    google_id text unique,
    apple_id text unique,
    terms_agreed_at text,
    privacy_agreed_at text,
    storage_agreed_at text,
    created_at text not null
);
)"};

std::string findOrCreateUser(Database &db, const std::string &email, const std::string &nickname,
                             const std::string &now)
{
    if (const auto user = db.first("select id from users where email = ?", email))
        return user->text("id");
    const std::string id = newId();
    db.run("insert into users (id, email, nickname, email_verified, terms_agreed_at, privacy_agreed_at, "
           "created_at) "
           "values (?, ?, ?, 1, ?, ?, ?)",
           id, email, nickname, now, now, now);
    return id;
}
