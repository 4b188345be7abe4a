#include "backend/words/moved_entries.h"
#include "backend/dictionary/dictionary.h"
#include "backend/dictionary/japanese.h"

static void findMovedEntries(Database &db, Dictionary &dictionary)
{
    const Row used = *db.first("select json_group_array(dictionary_entry_id) as ids from words");
    for (const Row &gone : dictionary.db().rows("select distinct value as id from json_each(?) "
                                                "where value not in (select id from entries)",
                                                used.text("ids"))) {
        const std::string id = gone.text("id");
        for (const Row &word : db.rows("select term, reading from words where dictionary_entry_id = ?", id)) {
            const std::string term = word.text("term"), reading = word.text("reading");
            const auto present = dictionary.bestEntry(term, reading.empty() ? term : reading);
            if (present && (reading.empty() || spellingKey(present->text("reading")) == spellingKey(reading)))
                db.run("insert or ignore into moved values (?, ?)", id, present->text("id"));
        }
    }
}

// Who has learned both has come as far as with the further one.
static const char *const joinLearnedWords = R"(
insert into learned_words
    select user_id, present_id, mastered_at, leech from learned_words join moved on former_id = entry_id where true
    on conflict do update set leech = max(leech, excluded.leech),
        mastered_at = coalesce(max(mastered_at, excluded.mastered_at), mastered_at, excluded.mastered_at);
delete from learned_words where entry_id in (select former_id from moved);
)";

static void moveAll(Database &db)
{
    db.script(joinLearnedWords);
    std::string updates;
    for (const Row &column : db.rows(
             "select tables.name as owner, columns.name from sqlite_schema as tables, pragma_table_info(tables.name) "
             "as columns where tables.type = 'table' and columns.name in ('entry_id', 'dictionary_entry_id')")) {
        const std::string name = column.text("name");
        updates += "update or ignore " + column.text("owner") + " set " + name +
                   " = present_id from moved where former_id = " + name + ";";
    }
    db.script(updates);
}

void moveToPresentEntries(const Backend &backend)
{
    Database &db = backend.db;
    db.script("create temp table moved (former_id text primary key, present_id text not null)");
    findMovedEntries(db, backend.dictionary);
    if (db.first("select 1 from moved"))
        moveAll(db);
    db.script("drop table moved");
}
