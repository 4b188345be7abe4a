#include "app/domain/scan/scan_preview.h"

#include "app/domain/scan/preview_ranking.h"
#include "app/domain/scan/term_filter.h"

QStringList candidateTerms(const QStringList &refined, const QStringList &segmented)
{
    const QSet<QString> dictionaryForms(segmented.begin(), segmented.end());
    QStringList terms = refined;
    terms.removeDuplicates();
    terms.removeIf([&](const QString &term) {
        return shouldRejectExtractedTerm(term, dictionaryForms.contains(term) ? TermOrigin::dictionaryForm
                                                                              : TermOrigin::text);
    });
    return terms;
}

ScanPreview previewOf(const QStringList &candidates, const TermResolution &resolution, const QSet<QString> &owned,
                      const QStringList &lines, const SegmentResponse &segments)
{
    QList<ExtractedWord> found;
    QHash<QString, QStringList> sources; // the candidates that a word comes from
    for (const QString &term : candidates) {
        for (const ExtractedWord &word : resolution.wordsFor(term)) {
            found.append(word);
            sources[word.term].append(term);
        }
    }
    QSet<QString> segmented;
    for (const SegmentedTerm &segment : segments.terms)
        segmented.insert(segment.base);
    ScanPreview preview{
        .words = dropUnresolved(rerankWords(found, owned, segmented), owned), .sourceSpans = {}, .unmatchedTerms = {}};
    QStringList located;
    for (const ExtractedWord &word : std::as_const(preview.words))
        located += sources.value(word.term);
    const SourceSpanIndex index = buildSourceSpans(lines, located, groupSpans(segments.spans));
    preview.sourceSpans = index.spansByLine;
    const QSet<QString> unmatched(index.unmatched.begin(), index.unmatched.end());
    for (const ExtractedWord &word : std::as_const(preview.words)) {
        if (std::ranges::all_of(sources.value(word.term),
                                [&unmatched](const QString &term) { return unmatched.contains(term); }))
            preview.unmatchedTerms.append(word.term);
    }
    return preview;
}
