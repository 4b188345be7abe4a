#include "app/data/repositories/dictionary_search.h"

#include "app/domain/basics/romaji_input.h"
#include "app/domain/words/record_lists.h"
#include "platform/async/ended.h"

// With the first of the spellings that the dictionary knows, or else the first of all.
static Task<DictionaryFinds> findOne(std::shared_ptr<DictionaryRepository> dictionary, QStringList spellings,
                                     DictionaryRepository::Lookup how)
{
    for (const QString &spelling : std::as_const(spellings)) {
        const auto reply = co_await dictionary->lookup(spelling, how);
        if (!reply.data.isEmpty())
            co_return DictionaryFinds{{spelling}, reply.data};
    }
    co_return DictionaryFinds{spellings.first(1), {}};
}

static bool isMeaning(const DictionaryFinds &found)
{
    const QString &text = found.queries.first();
    return !found.entries.isEmpty() &&
           std::ranges::any_of(found.entries.first().senses, [&text](const DictionarySense &sense) {
               return sense.englishDefinitions.contains(text) ||
                      sense.englishDefinitions.contains(QStringLiteral("to ") + text);
           });
}

// What is a whole meaning begins: "name" is 名前 rather than なめ.
static DictionaryFinds inTurns(const QList<DictionaryFinds> &answers)
{
    DictionaryFinds all;
    qsizetype most = 0;
    for (const DictionaryFinds &found : answers) {
        all.queries += found.queries;
        most = std::max(most, found.entries.size());
    }
    const auto finds = sortedBy(answers, std::not_fn(isMeaning));
    for (qsizetype place = 0; place < most; ++place) {
        for (const DictionaryFinds &found : finds) {
            if (place < found.entries.size() && !all.entries.contains(found.entries[place]))
                all.entries << found.entries[place];
        }
    }
    return all;
}

static Task<DictionaryFinds> findAll(std::shared_ptr<DictionaryRepository> dictionary, QList<QStringList> texts,
                                     DictionaryRepository::Lookup how)
{
    std::vector<Task<DictionaryFinds>> searches; // at the same time
    for (const QStringList &spellings : std::as_const(texts))
        searches.push_back(findOne(dictionary, spellings, how));
    for (const auto &search : searches)
        co_await ended(search);
    QList<DictionaryFinds> finds;
    for (const auto &search : searches)
        finds << search.result();
    co_return inTurns(finds);
}

Task<DictionaryFinds> searchDictionary(std::shared_ptr<DictionaryRepository> dictionary, QString text,
                                       bool romajiIsKana)
{
    QList<QStringList> texts{{text}};
    if (const QStringList kana = kanaSpellings(text); romajiIsKana && !kana.isEmpty())
        texts.prepend(kana);
    return findAll(dictionary, texts, {});
}

Task<DictionaryFinds> searchFurther(std::shared_ptr<DictionaryRepository> dictionary, QStringList queries)
{
    QList<QStringList> texts;
    for (const QString &query : queries)
        texts << QStringList{query};
    return findAll(dictionary, texts, {.expand = true});
}
