#include "app/domain/chat/inline_readings.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

const QString kanji = u"一-龯々〆"_s;
const QString kana = u"ぁ-ゖァ-ヺー"_s;
const QString japanese = kanji + u"ヵヶ"_s + kana;

// Fenced code, inline code and the targets of links, in their order.
QList<TextRange> protectedRegions(const QString &text)
{
    const qsizetype lastBracket = text.lastIndexOf(u')');
    const auto endOf = [&](qsizetype start) -> qsizetype { // 0 when nothing protected begins here
        const QStringView rest = QStringView(text).sliced(start);
        if (rest.startsWith("```"_L1)) {
            const qsizetype end = text.indexOf("```"_L1, start + 3);
            if (end >= 0)
                return end + 3;
        }
        if (rest.startsWith(u'`')) {
            const qsizetype end = text.indexOf(u'`', start + 1);
            return end > start + 1 ? end + 1 : 0;
        }
        return rest.startsWith("]("_L1) && start < lastBracket ? text.indexOf(u')', start) + 1 : 0;
    };
    QList<TextRange> regions;
    for (qsizetype i = 0; i < text.size();) {
        const qsizetype end = endOf(i);
        if (end > 0)
            regions.append({int(i), int(end)});
        i = std::max(end, i + 1);
    }
    return regions;
}

// The matches that touch no protected region.
QList<QRegularExpressionMatch> matchesIn(const QString &text, const QRegularExpression &pattern)
{
    const QList<TextRange> regions = protectedRegions(text);
    auto region = regions.begin();
    QList<QRegularExpressionMatch> matches;
    for (const QRegularExpressionMatch &match : pattern.globalMatch(text)) {
        while (region != regions.end() && region->end <= match.capturedStart())
            ++region;
        if (region == regions.end() || region->start >= match.capturedEnd())
            matches.append(match);
    }
    return matches;
}

struct InlineReading
{
    TextRange word;
    TextRange annotation; // with its brackets and the blanks before them
};

QList<InlineReading> inlineReadings(const QString &text)
{
    // Each run is tried once, from its beginning and as a whole: from within it nothing else could be found, and a long
    // one would take quadratic time.
    static const QRegularExpression pattern(
        u"(?<![%1])([%1]++)(?:\\*\\*|__|\\*|_)?([ \\t]*+[（(][%2]++(?:[ \\t]*+[-–—/,、][ \\t]*+[A-Za-zĀĪŪĒŌāīūēōâîûêôÂÎÛÊÔ '’-]++)?[)）])"_s
            .arg(japanese, kana));
    QList<InlineReading> readings;
    for (const QRegularExpressionMatch &match : matchesIn(text, pattern)) {
        readings.append(InlineReading{{int(match.capturedStart(1)), int(match.capturedEnd(1))},
                                      {int(match.capturedStart(2)), int(match.capturedEnd(2))}});
    }
    return readings;
}

QStringView partOf(const QString &text, TextRange range)
{
    return QStringView(text).sliced(range.start, range.end - range.start);
}

QString without(const QString &text, const QList<TextRange> &ranges)
{
    QString kept;
    int end = 0;
    for (const TextRange &range : ranges) {
        kept += partOf(text, {end, range.start});
        end = range.end;
    }
    return kept += QStringView(text).sliced(end);
}

} // namespace

bool holdsReadableKanji(QStringView word)
{
    return std::ranges::any_of(word, [](QChar c) { return (c >= u'一' && c <= u'龯') || c == u'々' || c == u'〆'; });
}

QString withoutGeneratedPronunciations(const QString &text)
{
    QList<TextRange> annotations;
    for (const InlineReading &reading : inlineReadings(text)) {
        if (holdsReadableKanji(partOf(text, reading.word)))
            annotations.append(reading.annotation);
    }
    return without(text, annotations);
}

QList<TextRange> redundantReadingAnnotations(const QString &text, const QList<TextRange> &ranges)
{
    static const QRegularExpression kanjiRun(u"[%1]+"_s.arg(kanji));
    QList<TextRange> annotations;
    for (const InlineReading &reading : inlineReadings(text)) {
        bool isRedundant = false;
        for (const auto &run : kanjiRun.globalMatch(partOf(text, reading.word))) {
            const qsizetype start = reading.word.start + run.capturedStart();
            const qsizetype end = reading.word.start + run.capturedEnd();
            isRedundant = std::ranges::any_of(
                ranges, [&](const TextRange &range) { return range.start <= start && range.end >= end; });
            if (!isRedundant)
                break;
        }
        if (isRedundant)
            annotations.append(reading.annotation);
    }
    return annotations;
}

QString withoutRedundantReadings(const QString &text, const QList<TextRange> &ranges)
{
    return without(text, redundantReadingAnnotations(text, ranges));
}

QList<TextRange> japaneseRuns(const QString &text)
{
    static const QRegularExpression run(u"[%1]++"_s.arg(japanese));
    QList<TextRange> runs;
    for (const QRegularExpressionMatch &match : matchesIn(text, run)) {
        if (holdsReadableKanji(match.capturedView()))
            runs.append({int(match.capturedStart()), int(match.capturedEnd())});
    }
    return runs;
}
