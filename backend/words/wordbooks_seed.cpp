#include "backend/dictionary/dictionary.h"
#include "backend/server/seeds.h"

#include <QFile>

static std::string ownerId(Database &db, const Json &email, const std::string &now)
{
    if (email.is_string())
        return db.first("select id from users where email = ?", email.get<std::string>())->text("id");
    // The server's own wordbooks belong to a user whom nobody can sign in as.
    db.run("insert or ignore into users (id, email, nickname, created_at) values (?, 'system', 'Tamiro', ?)", newId(),
           now);
    return db.first("select id from users where email = 'system'")->text("id");
}

static std::string joined(const Json &texts)
{
    std::string all;
    for (const Json &text : texts)
        all += (all.empty() ? "" : ", ") + text.get<std::string>();
    return all;
}

static std::string wordOf(Backend &backend, const std::string &userId, const std::string &term, const std::string &now)
{
    if (const auto word = backend.db.first("select id from words where user_id = ? and term = ?", userId, term))
        return word->text("id");
    const auto entry = backend.dictionary.bestEntry(term);
    const Json sense = entry->parsed("senses").at(0);
    const std::string id = newId();
    backend.db.run("insert into words (id, user_id, dictionary_entry_id, term, reading, meaning, meaning_en, "
                   "jlpt_level, "
                   "part_of_speech, semantic_category, created_at, updated_at) values (?, ?, ?, ?, ?, ?, ?, "
                   "?, ?, ?, ?, ?)",
                   id, userId, entry->text("id"), term, entry->text("reading"), joined(sense.at("koreanDefinitions")),
                   joined(sense.at("englishDefinitions")), entry->optionalInteger("jlpt"), entry->text("part"),
                   entry->text("category"), now, now);
    return id;
}

// The words of a wordbook become words of its owner.
static void sowWordbooks(Backend &backend, const Json &wordbooks)
{
    QDateTime time = backend.clock.now().addDays(-30);
    for (const Json &wordbook : wordbooks) {
        const std::string id = newId(), now = timeText(time = time.addSecs(3600));
        const std::string owner = ownerId(backend.db, wordbook.at("owner"), now);
        backend.db.run(
            "insert into wordbooks (id, user_id, name, description, tags, shared, system, "
            "created_at, updated_at) "
            "values (?, ?, ?, ?, ?, ?, ?, ?, ?)",
            id, owner, wordbook.at("name").get<std::string>(),
            wordbook.at("description").is_null() ? std::nullopt
                                                 : std::optional(wordbook.at("description").get<std::string>()),
            wordbook.at("tags").dump(), wordbook.at("shared").get<bool>(), wordbook.at("owner").is_null(), now, now);
        for (const Json &term : wordbook.at("terms")) {
            const std::string added = timeText(time = time.addSecs(60));
            backend.db.run("insert into wordbook_words (id, wordbook_id, word_id, added_at) values (?, ?, ?, ?)",
                           newId(), id, wordOf(backend, owner, term, added), added);
        }
    }
}

static const Seed seed{20, "wordbooks.json", sowWordbooks};
