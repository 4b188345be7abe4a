#include "app/native/tts/korean_text.h"

QString decomposeHangul(QStringView text)
{
    constexpr int firstSyllable = 0xac00, syllables = 11172, endings = 28, vowels = 21;
    constexpr int firstConsonant = 0x1100, firstVowel = 0x1161, beforeFirstEnding = 0x11a7;
    QString letters;
    letters.reserve(text.size() * 3);
    for (const QChar unit : text) {
        const int syllable = unit.unicode() - firstSyllable;
        if (syllable < 0 || syllable >= syllables) {
            letters += unit;
            continue;
        }
        letters += QChar(firstConsonant + syllable / (endings * vowels));
        letters += QChar(firstVowel + syllable / endings % vowels);
        if (const int ending = syllable % endings)
            letters += QChar(beforeFirstEnding + ending);
    }
    return letters;
}

static bool isEmoji(char32_t c)
{
    return (c >= 0x1f300 && c <= 0x1f64f) || (c >= 0x1f680 && c <= 0x1faff) || (c >= 0x1f1e6 && c <= 0x1f1ff) ||
           (c >= 0x2600 && c <= 0x27bf);
}

static QString withoutEmoji(const QString &text)
{
    QString rest;
    rest.reserve(text.size());
    for (qsizetype at = 0; at < text.size();) {
        const QChar first = text[at];
        const QChar second = at + 1 < text.size() ? text[at + 1] : QChar();
        const bool pair = first.isHighSurrogate() && second.isLowSurrogate();
        const qsizetype length = pair ? 2 : 1;
        if (!isEmoji(pair ? QChar::surrogateToUcs4(first, second) : first.unicode()))
            rest += QStringView(text).sliced(at, length);
        at += length;
    }
    return rest;
}

static QString withPlainSigns(QString text)
{
    static constexpr struct
    {
        QStringView signs;
        QChar plain;
    } table[] = {{u"\u2013\u2011\u2014", u'-'},
                 {u"_[]|/#\u2192\u2190", u' '},
                 {u"\u201c\u201d", u'"'},
                 {u"\u2018\u2019\u00b4`", u'\''}};
    for (QChar &sign : text) {
        for (const auto &row : table) {
            if (row.signs.contains(sign))
                sign = row.plain;
        }
    }
    return text;
}

static void mergePairs(QString &text, QChar quote)
{
    const QString pair(2, quote);
    while (text.contains(pair))
        text.replace(pair, quote);
}

QString preprocessText(const QString &text)
{
    static const auto final = u".!?;:,'\")]}\u2026\u3002\u300d\u300f\u3011\u3009\u300b\u203a\u00bb"_s;
    QString plain = withPlainSigns(withoutEmoji(decomposeHangul(text)));
    plain.remove(u'\u00a9').remove(u'\\');
    plain.replace(u'@', " at "_L1).replace("e.g.,"_L1, "for example, "_L1).replace("i.e.,"_L1, "that is, "_L1);
    for (const QChar sign : u",.!?;:'"_s)
        plain.replace(u' ' + QString(sign), QString(sign));
    mergePairs(plain, u'"');
    mergePairs(plain, u'\'');
    plain = plain.simplified();
    if (plain.isEmpty() || !final.contains(plain.back()))
        plain += u'.';
    return "<ko>"_L1 + plain + "</ko>"_L1;
}

std::vector<std::int64_t> textToIds(const QString &text, std::span<const int> indexer)
{
    std::vector<std::int64_t> ids;
    for (const QChar unit : preprocessText(text)) {
        if (unit.unicode() < indexer.size() && indexer[unit.unicode()] >= 0)
            ids.push_back(indexer[unit.unicode()]);
    }
    return ids;
}
