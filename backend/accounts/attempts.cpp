#include "backend/accounts/attempts.h"

static const Schema schema{R"(
create table if not exists attempts (kind text not null, who text not null collate nocase, at text not null);
create index if not exists attempts_of on attempts(kind, who);
)"};

void noteAttempt(Call &call, const std::string &kind, const std::string &who)
{
    call.db.run("insert into attempts (kind, who, at) values (?, ?, ?)", kind, who, call.now());
}

void forgetAttempts(Call &call, const std::string &kind, const std::string &who)
{
    call.db.run("delete from attempts where kind = ? and who = ?", kind, who);
}

bool tooManyAttempts(Call &call, const std::string &kind, const std::string &who, int most, int withinSeconds)
{
    const std::string since = timeText(call.clock.now().addSecs(-withinSeconds));
    call.db.run("delete from attempts where kind = ? and who = ? and at <= ?", kind, who, since);
    return call.db.count("select count(*) from attempts where kind = ? and who = ?", kind, who) >= most;
}

void refuseAfter(Call &call, const std::string &kind, const std::string &who, int most, int withinSeconds)
{
    if (tooManyAttempts(call, kind, who, most, withinSeconds))
        throw Refusal(429, "TOO_MANY_REQUESTS", "try again later");
    noteAttempt(call, kind, who);
}
