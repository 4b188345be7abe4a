#include "backend/dictionary/words_to_learn.h"
#include "backend/dictionary/japanese.h"
#include "backend/dictionary/misread_words.h"
#include "backend/dictionary/names.h"
#include "backend/dictionary/phrase.h"

#include <QRegularExpression>

#include <algorithm>
#include <map>

// Whether a word is only a cry: おや！ isn't 親, though the dictionary knows nothing else that sounds so.
static bool isMereCry(Entries &entries, const Morpheme &word)
{
    if (word.part != "感動詞" || holdsKanji(word.surface + word.kanji))
        return false;
    const Rows alike = entries.written(word.base);
    const auto heard = alike.begin();
    const Json senses = heard != alike.end() ? (*heard).parsed("senses") : Json::array();
    return std::none_of(senses.begin(), senses.end(), [](const Json &sense) {
        const Json &parts = sense["partsOfSpeech"];
        return std::any_of(parts.begin(), parts.end(),
                           [](const Json &part) { return part == "interjection" || part == "expression"; });
    });
}

// Whether a word only names a form, as in て형, which is Korean for "the て form".
static bool isNameOfForm(const Morpheme &word, const QString &text)
{
    return word.end - word.start <= 2 && word.end < text.size() && text[word.end] == u'형';
}

// Whether a word of one letter in kana is only a sound: せ、先輩 has no 背. But 背 is meant in せが高い. Before まで
// it's rather the end of another word: 島 in しまで.
static bool isMereSound(const std::vector<Morpheme> &words, size_t place)
{
    const Morpheme &word = words[place];
    return word.end - word.start == 1 && !holdsKanji(word.surface) &&
           isIn("[名詞&!自立] !が/を/に/は/も/で/の/へ/と/や/から/より/だけ/だっ/です", words, place);
}

static bool isToLearn(Entries &entries, const std::vector<Morpheme> &words, size_t place, const QString &text)
{
    const Morpheme &word = words[place];
    return isWorthKnowing(word) && !isNameOfForm(word, text) && !isNoWord(words, place) && !isMereCry(entries, word) &&
           !isMereName(entries, word) && !isCalled(entries, words, place) && !isMereSound(words, place);
}

std::optional<Row> entryMeant(Entries &entries, const Morpheme &word)
{
    auto entry = word.kanji.empty() ? std::nullopt : entries.bestEntry(word.kanji, word.base);
    return entry && toHiragana(entry->text("reading")) == word.base ? std::move(entry) : std::nullopt;
}

// The spelling that finds this word before others that sound alike: 着る for きて, since きる would be 切る.
static std::string usualSpelling(Entries &entries, const Morpheme &word)
{
    const auto usual = word.kanji.empty() ? std::nullopt : entries.bestEntry(word.kanji);
    if (usual && usual->isNull("kana_word") && toHiragana(usual->text("reading")) == word.base)
        return word.kanji;
    if (const auto misspelled = entries.entryMisspelled(word.base))
        return misspelled->text("reading");
    const auto meant = entryMeant(entries, word);
    if (!meant)
        return word.base;
    const Row heard = *entries.written(word.base).begin();
    return wordOf(heard) == wordOf(*meant) ? word.base : word.kanji;
}

// Of 一|人 MeCab makes いちにん: a rare reading gives way to the usual one.
static std::string usualReading(Entries &entries, const Morpheme &word)
{
    if (!word.kanji.empty())
        return word.base;
    const std::string reading = readingOf(word.base, word);
    const auto heard = entries.bestEntry(word.base, reading), usual = entries.bestEntry(word.base);
    if (!heard)
        return reading;
    return toHiragana((heard->flag("common") || !usual->flag("common") ? heard : usual)->text("reading"));
}

// How a word is read where it stands. A text that has a kanji alone often explains it as a part of words, such as 電 of
// 電車. So this is でん, though いなずま may be written so: only a reading that kanji dictionaries list makes it a word
// of its own. Nor is a kanji that schools teach a rare word, such as 倒 (さかしま).
static std::string readingIn(Entries &entries, const QString &text, const Morpheme &word)
{
    if (text.size() > 1 || !holdsKanji(word.surface))
        return word.reading;
    const auto kanji = entries.db().first(
        "select readings, ifnull(grade, 9) < 9 as at_school from kanji where literal = ?", word.surface);
    const auto listed = entries.bestEntry(word.surface);
    const bool isRare =
        !listed || (kanji && kanji->flag("at_school") && !listed->flag("common") && !entries.isOurs(word.surface));
    const QString spoken = isRare ? QString() : QString::fromStdString(toHiragana(listed->text("reading")));
    QString usual;
    for (const Json &entry : kanji ? kanji->parsed("readings") : Json::array()) {
        QString reading = QString::fromStdString(toHiragana(entry["reading"])).remove(u'-');
        const QString stem = reading.section(u'.', 0, 0); // とど of とど.け
        if (spoken == stem || spoken == reading.remove(u'.'))
            return spoken.toStdString();
        if (usual.isEmpty())
            usual = stem;
    }
    return usual.isEmpty() ? word.reading : usual.toStdString();
}

// Behind copied readings nobody sees where the own kana of a word begin: 行おこなう is 行う or 行なう. Takes the
// common spelling.
static std::string commonSpelling(Entries &entries, const Row &entry)
{
    static const QRegularExpression kana(u"[ぁ-ゖ]"_s);
    const auto kanjiOf = [](const Row &row) { return QString::fromStdString(row.text("term")).remove(kana); };
    for (const Row &other : entries.db().rows("select term from entries where word = ? and common order by number",
                                              entry.integer("word"))) {
        if (kanjiOf(other) == kanjiOf(entry))
            return other.text("term");
    }
    return entry.text("term");
}

// A long page comes in pieces.
static std::string linesBeside(const std::vector<std::string> &lines, size_t line)
{
    return (line > 0 ? lines[line - 1] : "") + "\n" + (line + 1 < lines.size() ? lines[line + 1] : "");
}

Json wordsToLearn(Entries &entries, TextWords &texts, const std::vector<std::string> &lines)
{
    Json terms = Json::array(), spans = Json::array();
    std::map<long long, std::string> spellings; // of each word the first one: 友だち is 友達, where the text has both
    for (size_t line = 0; line < lines.size(); ++line) {
        const QString text = QString::fromStdString(lines[line]);
        const std::vector<Morpheme> words = texts.wordsOf(lines[line], linesBeside(lines, line));
        for (size_t place = 0; place < words.size(); ++place) {
            if (!isToLearn(entries, words, place, text))
                continue;
            const Morpheme &word = words[place];
            spans.push_back({{"end", word.end},
                             {"line", line},
                             {"reading", readingIn(entries, text, word)},
                             {"start", word.start},
                             {"term", text.sliced(word.start, word.end - word.start).toStdString()}});
            const std::string reading = usualReading(entries, word);
            std::string base = usualSpelling(entries, word);
            if (const auto entry = entries.bestEntry(base, reading)) {
                const bool holdsReading = word.end - word.start > QString::fromStdString(word.surface).size();
                if (holdsReading && entry->text("term") == base)
                    base = commonSpelling(entries, *entry);
                base = spellings.try_emplace(entry->integer("word"), base).first->second;
            }
            const bool isName =
                isSpeaker(entries, word, text) || (word.detail == "固有名詞" && !entries.has(word.base));
            terms.push_back({{"base", base}, {"pos", isName ? "固有名詞" : word.part}, {"reading", reading}});
        }
    }
    return {{"spans", spans}, {"terms", terms}};
}
