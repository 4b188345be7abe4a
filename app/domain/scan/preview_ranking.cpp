#include "app/domain/scan/preview_ranking.h"

#include "app/domain/scan/characters.h"
#include "app/domain/words/record_lists.h"

TermFrequency buildTermFrequencyMap(const QStringList &terms)
{
    TermFrequency frequency;
    for (const QString &term : terms) {
        if (!term.isEmpty())
            ++frequency[term];
    }
    return frequency;
}

bool shouldKeepOcrTerm(const QString &term, const TermFrequency &frequency)
{
    if (!isKatakanaOnly(term) || term.size() > 4)
        return true;
    const int needed = term.size() <= 2 ? 4 : term.size() == 3 ? 3 : 2;
    return frequency.value(term) >= needed;
}

static QList<ExtractedWord> dedupExtractedWords(const QList<ExtractedWord> &words)
{
    QSet<QString> seen;
    QList<ExtractedWord> kept;
    for (const ExtractedWord &word : words) {
        if (!word.term.isEmpty() && !seen.contains(word.term)) {
            seen.insert(word.term);
            kept.append(word);
        }
    }
    return kept;
}

// A lone character or a few kana that a longer word holds as well. Basic words are kanji that many others are made of:
// what stands in the text as a word is one.
static bool shouldSuppressAsFragment(const ExtractedWord &word, const QList<ExtractedWord> &all,
                                     const QSet<QString> &segmented)
{
    const QString &term = word.term;
    if (isSingleIdeograph(term) && word.isResolved() && segmented.contains(term))
        return false;
    if (term.size() > 1 && (term.size() > 3 || !(isKatakanaOnly(term) || isHiraganaOnly(term))))
        return false;
    return std::ranges::any_of(all, [&term](const ExtractedWord &other) {
        return other.term.size() > term.size() && other.term.contains(term);
    });
}

static bool passesPreviewHeuristic(const ExtractedWord &word)
{
    const bool isExplained = !word.meaning.isEmpty() && !word.reading.isEmpty();
    if (word.term.size() < 5 && isKatakanaOnly(word.term))
        return isExplained && word.term.size() == 4 && word.jlptLevel;
    return isExplained || !isSingleIdeograph(word.term);
}

static double scorePreviewWord(const ExtractedWord &word)
{
    return (word.meaning.isEmpty() ? 4 : 12) + (word.reading.isEmpty() ? 0 : 4) + (holdsIdeograph(word.term) ? 3 : 0) +
           (word.jlptLevel ? 2 : 0) + 0.2 * double(std::min<qsizetype>(word.term.size(), 8));
}

QList<ExtractedWord> rerankWords(const QList<ExtractedWord> &words, const QSet<QString> &owned,
                                 const QSet<QString> &segmented)
{
    const QList<ExtractedWord> all = dedupExtractedWords(words);
    QList<ExtractedWord> kept;
    for (const ExtractedWord &word : all) {
        if (owned.contains(word.term) ||
            (passesPreviewHeuristic(word) && !shouldSuppressAsFragment(word, all, segmented)))
            kept.append(word);
    }
    return sortedBy(kept, [&owned](const ExtractedWord &word) {
        return owned.contains(word.term) ? 1000.0 : -scorePreviewWord(word);
    });
}

QList<ExtractedWord> dropUnresolved(QList<ExtractedWord> words, const QSet<QString> &owned)
{
    words.removeIf([&owned](const ExtractedWord &word) { return !word.isResolved() && !owned.contains(word.term); });
    return words;
}
