#include "backend/words/learned.h"

static const Schema schema{R"(
create table if not exists learned_words (
    user_id text not null references users(id) on delete cascade,
    word_id text not null references words(id) on delete cascade,
    mastered_at text,
    leech integer not null default 0,
    primary key (user_id, word_id)
);
)"};

bool isMastered(Database &db, const std::string &userId, const std::string &wordId)
{
    return db
        .first("select 1 from learned_words where user_id = ? and word_id = ? and mastered_at is not null", userId,
               wordId)
        .has_value();
}

void setMastered(Database &db, const std::string &userId, const std::string &wordId,
                 const std::optional<std::string> &at)
{
    db.run("insert into learned_words (user_id, word_id, mastered_at) values (?, ?, ?) "
           "on conflict do update set mastered_at = excluded.mastered_at",
           userId, wordId, at);
}

void setLeech(Database &db, const std::string &userId, const std::string &wordId, bool leech)
{
    db.run("insert into learned_words (user_id, word_id, leech) values (?, ?, ?) "
           "on conflict do update set leech = excluded.leech",
           userId, wordId, leech);
}

void forgetLearned(Database &db, const std::string &userId)
{
    db.run("delete from learned_words where user_id = ?", userId);
}
