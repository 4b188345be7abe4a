#pragma once
#include "app/domain/scan/source_spans.h"
#include "app/domain/scan/term_resolution.h"

#include <QSet>

enum class ScanSource { picture, text };

QStringList dictionaryFormsIn(const SegmentResponse &segments);

// The terms that are worth looking up, each once. In place of a refused one that only a model has named are the
// segmented ones that it was made of.
QStringList candidateTerms(const QStringList &refined, const QStringList &segmented);

// The candidates, and what those are made of that only a model has named, in case the dictionary doesn't know them.
QStringList termsToLookUp(const QStringList &candidates, const QStringList &segmented);

struct ScanPreview
{
    QList<ExtractedWord> words;
    QList<QList<SourceRange>> sourceSpans;
    QStringList unmatchedTerms;
};

// The words that the candidates have become, in the order in which the user reads them, and where they stand in the
// lines that they come from.
ScanPreview previewOf(const QStringList &candidates, const TermResolution &resolution, const QSet<QString> &owned,
                      const QStringList &lines, const SegmentResponse &segments);
