#include "backend/study/study_words.h"
#include "backend/study/quiz_settings.h"
#include "backend/words/words.h"

// ?1 is the learner, ?2 the chosen wordbooks and ?3 the chosen level.
static std::string fromPoolOf(const std::string &select)
{
    return "with pool as (select id, created_at from words where case when json_array_length(?2) = 0 "
           "then id in (" +
           learnerWords +
           ") else id in (select word_id from wordbook_words where "
           "wordbook_id in (select value from json_each(?2)) and wordbook_id in (" +
           learnerWordbooks +
           ")) end "
           "and (?3 is null or jlpt_level = ?3) "
           "and id not in (select word_id from learned_words where user_id = ?1 and mastered_at is not "
           "null)) " +
           select;
}

bool mayStudyWordbook(Database &db, const std::string &userId, const std::string &wordbookId)
{
    return db.first("select 1 where ?2 in (" + learnerWordbooks + ")", userId, wordbookId).has_value();
}

template <typename... Values>
static std::vector<std::string> fromPool(Call &call, const std::string &sql, const Values &...values)
{
    const Json settings = quizSettings(call.db, call.userId).values;
    const Json &level = settings.at("jlptFilter");
    std::vector<std::string> ids;
    for (const Row &row : call.db.rows(fromPoolOf(sql), call.userId, settings.at("wordbookIds").dump(),
                                       level.is_null() ? std::nullopt : std::optional(level.get<int>()), values...))
        ids.push_back(row.text("id"));
    return ids;
}

std::vector<std::string> neverRatedWords(Call &call, long long most)
{
    const std::string order = quizSettings(call.db, call.userId).newCardOrder();
    return fromPool(call,
                    "select id from pool where id not in (select word_id from ratings where user_id = ?1) order by " +
                        std::string(order == "recent"   ? "created_at desc, id"
                                    : order == "oldest" ? "created_at, id"
                                                        : "random()") +
                        " limit ?4",
                    most);
}

std::vector<std::string> dueWords(Call &call, long long most)
{
    return fromPool(call,
                    "select pool.id as id from pool join ratings on ratings.place = (select place from ratings where "
                    "user_id = ?1 and word_id = pool.id order by rated_at desc, place desc limit 1) "
                    "where next_review <= ?4 and not exists (select 1 from ratings where user_id = ?1 and word_id = "
                    "pool.id and study_day = ?5) order by next_review, pool.id limit ?6",
                    call.now(), currentStudyDay(call), most);
}
