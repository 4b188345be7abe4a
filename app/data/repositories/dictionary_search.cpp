#include "app/data/repositories/dictionary_search.h"

#include "app/domain/basics/romaji_input.h"
#include "app/domain/words/kanji.h"
#include "app/domain/words/record_lists.h"
#include "platform/async/ended.h"

static bool isSpelled(const QString &spelling, const QList<DictionaryResult> &entries)
{
    return std::ranges::any_of(entries, [wanted = kataToHira(spelling)](const DictionaryResult &entry) {
        return std::ranges::any_of(entry.japanese, [&wanted](const JapaneseForm &form) {
            return kataToHira(form.reading) == wanted || kataToHira(form.word.value_or(QString())) == wanted;
        });
    });
}

// With the first of the spellings that is a word, or else the first for which the dictionary finds anything: it takes
// ほにゃ for a form of 掘る, but ほんや is 本屋.
static Task<DictionaryFinds> findOne(std::shared_ptr<DictionaryRepository> dictionary, QStringList spellings,
                                     DictionaryRepository::Lookup how)
{
    DictionaryFinds first{spellings.first(1), (co_await dictionary->lookup(spellings.first(), how)).data};
    if (isSpelled(spellings.first(), first.entries))
        co_return first;
    std::vector<Task<DictionaryLookupResponse>> others; // at the same time
    for (const QString &spelling : spellings.sliced(1))
        others.push_back(dictionary->lookup(spelling, how));
    for (const auto &other : others)
        co_await ended(other);
    for (qsizetype i = 1; i < spellings.size(); ++i) {
        const QList<DictionaryResult> entries = others[i - 1].result().data;
        if (isSpelled(spellings[i], entries))
            co_return DictionaryFinds{{spellings[i]}, entries};
        if (first.entries.isEmpty() && !entries.isEmpty())
            first = {{spellings[i]}, entries};
    }
    co_return first;
}

static bool isMeaning(const DictionaryFinds &found)
{
    const QString text = found.queries.first().toLower();
    return !found.entries.isEmpty() &&
           std::ranges::any_of(found.entries.first().senses, [&text](const DictionarySense &sense) {
               return sense.englishDefinitions.contains(text) || sense.englishDefinitions.contains(u"to "_s + text);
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
