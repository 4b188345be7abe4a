#pragma once
#include "api/dictionary.h"

#include <QHash>

// A part of a line, in UTF-16 units.
struct SourceRange
{
    qsizetype start, end;
    auto operator<=>(const SourceRange &) const = default;
};

// What the backend has found in the text, by the dictionary forms that it tells, as far as it tells one for each.
QList<TermSpan> spansOfDictionaryForms(const SegmentResponse &segments);

using SpansByTerm = QHash<QString, QList<TermSpan>>;
SpansByTerm groupSpans(const QList<TermSpan> &spans);

struct SourceSpanIndex
{
    QList<QList<SourceRange>> spansByLine; // of each line, in its order, none touching the next
    QStringList unmatched;                 // terms that stand nowhere in the lines
};

// Finds the terms in the text that they come from: where the backend says, or else by looking for them.
SourceSpanIndex buildSourceSpans(const QStringList &lines, const QStringList &terms, const SpansByTerm &spans);
