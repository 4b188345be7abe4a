#pragma once
#include "api/dictionary.h"
#include "app/domain/scan/wrapped_lines.h"

// The lines of a text as the backend takes them for segmentation: packed into pieces of at most 200 UTF-16 units, with
// nothing between a line and the next where a sentence runs through. A piece ends with a line if it can, else behind a
// mark, and never within a character.
class LineChunks
{
public:
    explicit LineChunks(const QStringList &lines, TextKind kind = TextKind::Page);

    const QStringList &texts() const { return m_texts; }
    // What the backend has found in the texts, by its place in the lines. A term across a break is there once for each
    // line, and may begin before it or end behind it.
    QList<TermSpan> inLines(const QList<TermSpan> &spans) const;

private:
    QStringList m_texts;
    QList<qsizetype> m_textStarts, m_lineStarts; // in all of the text
};

QStringList linesOf(const QString &text);
