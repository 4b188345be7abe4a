#include "backend/study/day_counts.h"

#include <cmath>

static const Schema schema{R"(
create table if not exists practice (
    user_id text not null references users(id) on delete cascade,
    study_day text not null,
    practised integer not null default 0,
    practised_known integer not null default 0,
    written integer not null default 0,
    written_known integer not null default 0,
    primary key (user_id, study_day)
);
)"};

int DayCounts::score() const
{
    const long long all = again + hard + good + easy + mastered;
    return all == 0 ? 100 : int(std::lround(double(hard * 20 + good * 50 + easy * 80 + mastered * 100) / double(all)));
}

std::map<std::string, DayCounts> dayCounts(Database &db, const std::string &userId, const std::string &since)
{
    std::map<std::string, DayCounts> days;
    for (const Row &row :
         db.rows("select study_day, sum(quality = 1) as again, sum(quality = 2) as hard, sum(quality = 3) as "
                 "good, "
                 "sum(quality = 4) as easy, sum(has_mastered) as mastered, "
                 "sum(is_first) as first, "
                 "sum(is_first and quality = 1) as first_again, sum(not is_first) as repeated, "
                 "sum(not is_first and quality = 1) as repeated_again "
                 "from ratings where user_id = ? and study_day >= ? group by study_day",
                 userId, since)) {
        days[row.text("study_day")] = {.again = row.integer("again"),
                                       .hard = row.integer("hard"),
                                       .good = row.integer("good"),
                                       .easy = row.integer("easy"),
                                       .mastered = row.integer("mastered"),
                                       .first = row.integer("first"),
                                       .firstAgain = row.integer("first_again"),
                                       .repeated = row.integer("repeated"),
                                       .repeatedAgain = row.integer("repeated_again")};
    }
    for (const Row &row : db.rows("select * from practice where user_id = ? and study_day >= ?", userId, since)) {
        DayCounts &day = days[row.text("study_day")];
        day.practised = row.integer("practised");
        day.practisedKnown = row.integer("practised_known");
        day.written = row.integer("written");
        day.writtenKnown = row.integer("written_known");
    }
    return days;
}
