#include "app/domain/scan/candidate_scoring.h"
#include "app/domain/scan/preview_ranking.h"
#include "app/domain/scan/term_filter.h"
#include "tests/bench/bench.h"

#include <cstdio>

// Words of all kinds, inflected ones among them, each with the few entries that the dictionary has for such a term.
static QString candidate(int i)
{
    static const QStringList endings{u"べました"_s, u"本語"_s, u"くなかった"_s, u"テスト"_s, u"い"_s};
    return QChar(0x4e00 + i) + endings.at(i % endings.size());
}

static QList<DictionaryResult> entriesFor(const QString &term)
{
    QList<DictionaryResult> entries;
    for (const QString &word : {term.first(1), term.first(2) + u'る', term, term + u'人'})
        entries.append({.id = word,
                        .japanese = {{.reading = u"たべる"_s, .word = word}},
                        .jlpt = {u"jlpt-n3"_s},
                        .senses = {{.englishDefinitions = {u"to eat"_s}}}});
    return entries;
}

void benchScan()
{
    constexpr int candidates = 2'000;
    QList<std::pair<QString, QList<DictionaryResult>>> terms;
    for (int i = 0; i < candidates; ++i)
        terms.append({candidate(i), entriesFor(candidate(i))});
    qsizetype words = 0;
    const double time = shortestRun(
        [&] {
            QList<ExtractedWord> found;
            for (const auto &[term, entries] : std::as_const(terms)) {
                if (!shouldRejectExtractedTerm(term))
                    found.append(toExtractedWord(term, entries, AppLanguage::ko));
            }
            words = rerankWords(found, {}, {}).size();
        },
        10);
    std::printf("finding words among 2,000 candidates: %.0f ms (at most 50), %lld of them shown\n", time, words);
}
