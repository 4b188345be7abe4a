#include "app/domain/scan/term_filter.h"

#include "app/domain/scan/characters.h"

#include <QRegularExpression>
#include <QSet>

#include <span>

static const QSet<QString> &allowedWords()
{
    static const QSet<QString> words{u"多い"_s,   u"良い"_s,   u"新しい"_s, u"美しい"_s,
                                     u"大きい"_s, u"小さい"_s, u"長い"_s,   u"ほか"_s};
    return words;
}

static QSet<QString> wordsOf(const QString &list)
{
    const QStringList words = list.split(u' ');
    return {words.begin(), words.end()};
}

static const QSet<QString> &inflectionEndings()
{
    static const QSet<QString> endings =
        wordsOf(u"ます ました ません ましょう ない なかった たい たく たかった れる られる "
                "せる させる した して する だった です である だ た"_s);
    return endings;
}

static const QSet<QString> &functionWords()
{
    static const QSet<QString> words = wordsOf(
        u"たち こと もの ため ところ よう ほう ほど いう その この あの どの ここ そこ あそこ どこ それ これ あれ どれ "
        "ある いる なる おる いく くる みる でる おく もつ だす 出す 言う 行く 来る 見る よい いい から まで など "
        "ただ また もう まだ もし さて つまり けど けれど ので のに ながら つつ ける える ませ きれ えて あっ おき "
        "いま "
        "とき たび つい よく すぐ さん くさ きす まる ぶっ もい こね そる はい ちる にゃ りら ざさ いわ きり くい づつ "
        "こっ かす いこ"_s);
    return words;
}

// Dashes, dots and long-vowel marks. After a katakana letter, a long-vowel mark is a letter itself.
static bool isMark(QStringView text, qsizetype at)
{
    const QChar c = text[at];
    if (c == u'ー')
        return at == 0 || text[at - 1] < u'ァ' || text[at - 1] > u'ヺ';
    return QStringView(u"~～〜-ｰ・･·.").contains(c);
}

static bool isNoiseAroundMarks(const QString &term)
{
    QString letters;
    for (qsizetype i = 0; i < term.size(); ++i) {
        if (!isMark(term, i))
            letters += term[i];
    }
    const qsizetype marks = term.size() - letters.size();
    const bool isAtAnEnd = marks > 0 && (isMark(term, 0) || isMark(term, term.size() - 1));
    return marks >= 2 || (isAtAnEnd && (letters.size() < 5 || isKatakanaOnly(letters)));
}

static bool isCutOffKatakana(const QString &term)
{
    return isKatakanaOnly(term) && (term.size() == 1 || (term.size() == 2 && term.endsWith(u'ー')));
}

static bool hasLowCharDiversity(const QString &term)
{
    const QSet<QChar> characters(term.begin(), term.end());
    return term.size() > 3 && double(characters.size()) / double(term.size()) < 0.4;
}

struct Pattern
{
    qsizetype shortest; // of the terms that it applies to
    QRegularExpression expression;
};

static bool matchesAny(std::span<const Pattern> patterns, const QString &term)
{
    return std::ranges::any_of(patterns, [&term](const Pattern &pattern) {
        return term.size() >= pattern.shortest && pattern.expression.match(term).hasMatch();
    });
}

static const QString &kanji()
{
    static const QString characters = u"[一-鿿㐀-䶿]"_s;
    return characters;
}

static bool hasNoisePattern(const QString &term)
{
    static const Pattern patterns[]{
        {2, QRegularExpression(u"^(.)\\1+$|へ{2,}"_s)},
        {4, QRegularExpression(u"^(.)(.*)\\1{2,}|^(.)\\3{2,}"_s)}, // one character dominates
    };
    return matchesAny(patterns, term);
}

static bool hasParticleOrInflection(const QString &term)
{
    static const QString letter = u"[一-鿿㐀-䶿゠-ヿ]"_s;
    static const Pattern patterns[]{
        {2, QRegularExpression(u"^%1{1,2}[をにでがはもへとのや]$|^%1{2}し$"_s.arg(kanji()))},
        {3, QRegularExpression(
                u"%1(する|される|され|して|した|させ|せた|させた|しく|しか|しも|しを|わっ|せて)$"_s.arg(kanji()))},
        {3,
         QRegularExpression(u"%1(を|に|で|が|は|も|へ|と|の|や|な|から|まで|より|など|ので|けど|のに)$"_s.arg(letter))},
        {4, QRegularExpression(u"%1(を|に|で|が|は|も|へ|と|や)%1"_s.arg(kanji()))},
    };
    return matchesAny(patterns, term);
}

// What recognition and segmentation leave of words: marks, repetitions, and pieces of phrases.
static bool isLikelyNoiseToken(const QString &term)
{
    return isNoiseAroundMarks(term) || isCutOffKatakana(term) || hasLowCharDiversity(term) || hasNoisePattern(term);
}

QString normalizeExtractedTerm(const QString &term)
{
    return term.normalized(QString::NormalizationForm_KC).removeIf([](QChar c) { return c.isSpace(); });
}

std::optional<RejectionReason> extractedTermRejectionReason(const QString &term, TermOrigin origin)
{
    const QString t = normalizeExtractedTerm(term);
    if (t.isEmpty())
        return RejectionReason::empty;
    if (std::ranges::none_of(t, isJapanese))
        return RejectionReason::noJapanese;
    if (std::ranges::any_of(t, [](QChar c) { return c >= u'0' && c <= u'9'; }))
        return RejectionReason::containsDigit;
    if (isSingleIdeograph(t) || allowedWords().contains(t))
        return std::nullopt;
    if (t == u"お" || t == u"ご")
        return RejectionReason::affixOnly;
    if (inflectionEndings().contains(t))
        return RejectionReason::inflectionOnly;
    if (functionWords().contains(t))
        return RejectionReason::functionWord;
    if (origin == TermOrigin::dictionaryForm && t.size() > 1 && isKatakanaOnly(t) && !isMark(t, 0))
        return std::nullopt;
    if (isLikelyNoiseToken(t) || (origin == TermOrigin::text && hasParticleOrInflection(t)))
        return RejectionReason::noisePattern;
    return std::nullopt;
}
