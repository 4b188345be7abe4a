#include "backend/dictionary/dictionary.h"
#include "backend/dictionary/japanese.h"

#include <algorithm>
#include <set>

static constexpr size_t longestCompound = 5;

bool Dictionary::isOurs(const std::string &term)
{
    return bool(m_db.first("select 1 from entries where category is not null and "
                           "(term_key = ?1 or (reading_key = ?1 and kana_word is not null))",
                           spellingKey(term)));
}

bool Dictionary::isOursInKanji(const std::string &term)
{
    return bool(m_db.first("select 1 from entries where category is not null and term_key = ? and kana_word is null",
                           spellingKey(term)));
}

// ご注文 is 注文 for who learns, but お金 a word of its own, and 不必要 the opposite of 必要.
bool Dictionary::isMerelyPolite(const Morpheme &prefix, const Morpheme &word, const std::string &both)
{
    static const std::set<std::string> polite{"お", "ご", "御"};
    return prefix.part == "接頭詞" && polite.contains(prefix.surface) && isOurs(word.base) && !isOurs(both);
}

// To MeCab お待ち and お忙しい are words of their own. No dictionary has them.
Morpheme Dictionary::withoutPoliteness(const Morpheme &word)
{
    const std::string prefix = "お";
    if (!word.surface.starts_with(prefix) || !holdsKanji(word.surface) || bestEntry(word.base))
        return word;
    const std::string rest = word.surface.substr(prefix.size());
    Morpheme plain = m_segmenter.split(rest + "ます").front(); // or else 待ち would be a noun
    if (plain.surface != rest || !isOurs(plain.base))
        return word;
    plain.start = word.start + 1;
    plain.end = word.end;
    return plain;
}

// 勉強中, but not 体中, which is read じゅう; 読み始める and 食べられる.
static bool isFormOf(const Morpheme &word, const Morpheme &ending, const std::string &reading)
{
    static const std::set<std::string> behindVerbs{"始める", "はじめる", "続ける", "つづける",
                                                   "終わる", "おわる",   "られる"};
    return word.part == "動詞" ? behindVerbs.contains(ending.base)
                               : ending.surface == "中" && reading.ends_with("ちゅう");
}

// Three people or eight o'clock. But 一問一答 and 三日坊主 are words, and 百円玉 is one to note down.
static bool isCount(const Morpheme &number, std::span<const Morpheme> others, bool isNoted)
{
    const auto isNumber = [](const Morpheme &word) { return word.detail == "数"; };
    const auto isCounter = [](const Morpheme &word) { return word.detail == "接尾"; };
    const auto counter = std::ranges::find_if_not(others, isNumber);
    const bool isOneLetter = others.end() - counter == 1 && counter->end - counter->start == 1;
    return isNumber(number) && std::all_of(counter, others.end(), isCounter) && (isOneLetter || !isNoted);
}

// As in a list of words.
static bool standsAlone(const std::vector<Morpheme> &words, size_t first, size_t last)
{
    const auto isMark = [](const Morpheme &word) {
        return word.part == "記号" && word.surface != "、" && word.surface != "。";
    };
    const bool isBegin = first == 0 || words[first - 1].end < words[first].start || isMark(words[first - 1]);
    return isBegin && (last + 1 == words.size() || words[last].end < words[last + 1].start || isMark(words[last + 1]));
}

// Who learns 国際 and 会議 needs no rare word for both, unless it was noted down. But short nouns make new ones:
// 顔文字.
bool Dictionary::isMereSum(const Morpheme &first, std::span<const Morpheme> others, const std::string &both,
                           bool isNoted)
{
    const auto entry =
        m_db.first("select reading, common from entries where term_key = ? order by number", spellingKey(both));
    if (!entry || isOurs(both))
        return false;
    const bool mayBeForm = others.size() == 1 && (!isNoted || others.front().base == "られる");
    if (mayBeForm && isFormOf(first, others.front(), entry->text("reading")))
        return isOurs(first.base);
    if (entry->flag("common") || first.part == "動詞")
        return false;
    const bool isNoun = first.part == "名詞";
    const auto isTaught = [&](const Morpheme &word) {
        return isWorthKnowing(word) && isOurs(word.base) && !(isNoun && word.end - word.start == 1);
    };
    return isCount(first, others, isNoted) || (!isNoted && isTaught(first) && std::ranges::all_of(others, isTaught));
}

// Who cries しまった！ has forgotten something, and shut nothing.
static bool isCry(const std::vector<Morpheme> &words, size_t place)
{
    if (place + 1 >= words.size() || words[place].surface != "しまっ" || words[place + 1].surface != "た")
        return false;
    const bool hasComma = place > 1 && words[place - 1].surface == "、";
    const std::string before = place == 0 ? "記号" : words[place - 1 - hasComma].part;
    const bool isFirst = before == "感動詞" || (before == "記号" && !hasComma); // あっ、しまった！
    return isFirst &&
           (place + 2 == words.size() || (words[place + 2].part == "記号" && words[place + 2].surface != "？"));
}

static Morpheme joinedOf(const Morpheme &word, const Morpheme &next)
{
    return {word.start,
            next.end,
            word.surface + next.surface,
            word.surface + next.base,
            word.reading + next.reading,
            next.part,
            word.detail == "数" && next.detail == "数" ? "数" : "自立"};
}

// しょうがない, in which there is no ginger.
bool Dictionary::isAdjectiveWithNai(const std::vector<Morpheme> &words, size_t place)
{
    return words[place].detail == "ナイ形容詞語幹" && place + 1 < words.size() && words[place + 1].base == "ない" &&
           isOurs(words[place].surface + "ない");
}

// MeCab cuts finer than dictionaries do: 食べ|過ぎる, 三|人, and ワタ|シ, which is 私. The longest run that is an entry
// of its own is one word. Numbers stay numbers, though 五|百 is also a rare word, and 年 in 十|年|ぶり stays with them.
std::vector<Morpheme> Dictionary::joinCompounds(std::vector<Morpheme> words)
{
    const auto joins = [](const Morpheme &word) {
        return word.part == "名詞" || word.part == "接頭詞" || word.part == "動詞" || word.part == "形容詞";
    };
    const auto begins = [&](size_t i) {
        const bool isBehindNumber = i > 0 && words[i - 1].detail == "数" && words[i - 1].end == words[i].start;
        return joins(words[i]) && !(isBehindNumber && (words[i].detail == "数" || words[i].detail == "接尾"));
    };
    std::vector<Morpheme> joined;
    for (size_t i = 0; i < words.size();) {
        if (const bool isSaid = isCry(words, i); isSaid || isAdjectiveWithNai(words, i)) {
            joined.push_back(joinedOf(words[i], words[i + 1]));
            joined.back().part = isSaid ? "感動詞" : "形容詞";
            i += 2;
            continue;
        }
        Morpheme best = nounOfVerb(words, i), longer = words[i];
        size_t next = i + 1;
        for (size_t j = i + 1; j < std::min(words.size(), i + longestCompound) && begins(i); ++j) {
            if (!joins(words[j]) || words[j].start != longer.end || words[j].base == "する")
                break;
            longer = joinedOf(longer, words[j]);
            if (isMerelyPolite(words[i], words[j], longer.base))
                continue;
            const bool isInKanji = holdsKanji(longer.base);
            const bool cutsCount = words[j].detail == "数" && j + 1 < words.size() && words[j + 1].detail == "接尾" &&
                                   words[j + 1].start == words[j].end; // 午後一|時
            if (longer.detail != "数" && !cutsCount && (isInKanji || isInKatakana(longer.surface)) &&
                m_db.first("select 1 from entries where (term_key = ?1 and ?2) "
                           "or (reading_key = ?1 and (common or category is not null))",
                           spellingKey(longer.base), isInKanji) &&
                !isMereSum(best, std::span(words).subspan(next, j + 1 - next), longer.base, standsAlone(words, i, j))) {
                best = longer;
                next = j + 1;
            }
        }
        joined.push_back(std::move(best));
        i = next;
    }
    return joined;
}

// Neither a particle like の nor です follows verbs in the form that is also a noun, nor does a sentence end there. In
// a list it stands alone.
static bool standsAsNoun(const std::vector<Morpheme> &words, size_t place)
{
    static const std::set<std::string> behindNouns{"の", "を", "が", "です", "でし", "だっ"};
    const bool isLast = place + 1 == words.size();
    if (!isLast && words[place + 1].start == words[place].end) {
        const Morpheme &next = words[place + 1];
        return behindNouns.contains(next.surface) || (next.part == "記号" && next.surface != "、");
    }
    return place == 0 || (words[place - 1].part != "助詞" && words[place - 1].end < words[place].start);
}

// To MeCab the drawer in 引き出しの奥 is a verb, 引き出す.
Morpheme Dictionary::nounOfVerb(const std::vector<Morpheme> &words, size_t place)
{
    Morpheme word = words[place];
    if (standsAsNoun(words, place) && word.part == "動詞" && word.surface != word.base && holdsKanji(word.surface) &&
        m_db.first("select 1 from entries where term = ? and common", word.surface)) {
        word.base = word.surface;
        word.part = "名詞";
    }
    return word;
}
