#include "backend/dictionary/dictionary.h"
#include "backend/server/routes.h"

// For tests and measurements of long lists: gives the signed-in user the commonest `count` words of the
// dictionary, in a wordbook if one is named.
static Reply addManyWords(Call &call)
{
    const std::string now = call.now();
    std::string wordbookId;
    if (const auto name = call.body.optionalText("wordbook")) {
        wordbookId = newId();
        call.db.run("insert into wordbooks (id, user_id, name, created_at, updated_at) values (?, ?, ?, ?, ?)",
                    wordbookId, call.userId, *name, now, now);
    }
    for (const Row &entry : call.dictionary.db().rows(
             "select *, min(number), senses ->> '$[0].englishDefinitions[0]' as meaning from entries "
             "group by term order by number limit ?",
             call.body.integer("count"))) {
        const std::string term = entry.text("term");
        call.db.run("insert or ignore into words (id, user_id, dictionary_entry_id, term, reading, meaning, "
                    "jlpt_level, "
                    "created_at, updated_at) values (?, ?, ?, ?, ?, ?, ?, ?, ?)",
                    newId(), call.userId, entry.text("id"), term, entry.text("reading"), entry.text("meaning"),
                    entry.optionalInteger("jlpt"), now, now);
        if (!wordbookId.empty())
            call.db.run("insert into wordbook_words (id, wordbook_id, word_id, added_at) "
                        "select ?, ?, id, ? from words where user_id = ? and term = ?",
                        newId(), wordbookId, now, call.userId, term);
    }
    return Json{{"wordbookId", wordbookId}};
}

static const Routes routes{{"POST", "/test/words", addManyWords, For::Tests}};
