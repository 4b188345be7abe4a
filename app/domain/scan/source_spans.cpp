#include "app/domain/scan/source_spans.h"

#include <QSet>

#include <algorithm>

QList<TermSpan> spansOfDictionaryForms(const SegmentResponse &segments)
{
    QList<TermSpan> spans = segments.spans;
    if (spans.size() == segments.terms.size()) {
        for (qsizetype i = 0; i < spans.size(); ++i)
            spans[i].term = segments.terms.at(i).base;
    }
    return spans;
}

SpansByTerm groupSpans(const QList<TermSpan> &spans)
{
    SpansByTerm byTerm;
    for (const TermSpan &span : spans)
        byTerm[span.term].append(span);
    return byTerm;
}

using RangesByLine = QList<QList<SourceRange>>;

static bool addKnownSpans(RangesByLine &ranges, const QStringList &lines, const QList<TermSpan> &spans)
{
    bool found = false;
    for (const TermSpan &span : spans) {
        if (span.line < 0 || span.line >= lines.size())
            continue;
        const qsizetype length = lines.at(span.line).size();
        const SourceRange range{std::clamp<qsizetype>(span.start, 0, length), std::min<qsizetype>(span.end, length)};
        if (range.start < range.end) {
            ranges[span.line].append(range);
            found = true;
        }
    }
    return found;
}

static bool addOccurrences(RangesByLine &ranges, const QStringList &lines, const QString &term)
{
    bool found = false;
    for (qsizetype line = 0; line < lines.size(); ++line) {
        for (qsizetype at = 0; (at = lines.at(line).indexOf(term, at)) >= 0; at += term.size()) {
            ranges[line].append({at, at + term.size()});
            found = true;
        }
    }
    return found;
}

static QList<SourceRange> merge(QList<SourceRange> ranges)
{
    std::ranges::sort(ranges);
    QList<SourceRange> merged;
    for (const SourceRange &range : std::as_const(ranges)) {
        if (!merged.isEmpty() && range.start <= merged.last().end)
            merged.last().end = std::max(merged.last().end, range.end);
        else
            merged.append(range);
    }
    return merged;
}

SourceSpanIndex buildSourceSpans(const QStringList &lines, const QStringList &terms, const SpansByTerm &spans)
{
    if (lines.isEmpty())
        return {};
    SourceSpanIndex index{.spansByLine = RangesByLine(lines.size()), .unmatched = {}};
    QSet<QString> seen;
    for (const QString &term : terms) {
        if (term.isEmpty() || seen.contains(term))
            continue;
        seen.insert(term);
        if (!addKnownSpans(index.spansByLine, lines, spans.value(term)) &&
            !addOccurrences(index.spansByLine, lines, term))
            index.unmatched.append(term);
    }
    std::ranges::transform(index.spansByLine, index.spansByLine.begin(), merge);
    return index;
}
