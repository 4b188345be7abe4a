#include "app/ui/scan/source_text_layout.h"

#include <QTextCursor>
#include <QTextDocument>

SourceTextLayout::SourceTextLayout() { connect(this, &SourceTextLayout::inputChanged, this, &SourceTextLayout::fill); }

void SourceTextLayout::componentComplete()
{
    m_complete = true;
    fill();
}

void SourceTextLayout::fill()
{
    if (!m_complete || !m_document)
        return;
    QTextDocument *document = m_document->textDocument();
    document->setUndoRedoEnabled(false);
    QTextBlockFormat paragraph;
    paragraph.setBottomMargin(4);
    QTextCharFormat found;
    found.setForeground(m_ink);

    QTextCursor cursor(document);
    cursor.beginEditBlock();
    cursor.select(QTextCursor::Document);
    cursor.removeSelectedText();
    for (qsizetype line = 0; line < m_scan.sourceLines.size(); ++line) {
        if (line > 0)
            cursor.insertBlock();
        cursor.setBlockFormat(paragraph);
        const int start = cursor.position();
        cursor.insertText(m_scan.sourceLines.at(line), QTextCharFormat());
        for (const SourceRange &range : m_scan.sourceSpans.value(line)) {
            QTextCursor word(document);
            word.setPosition(start + int(range.start));
            word.setPosition(start + int(range.end), QTextCursor::KeepAnchor);
            word.setCharFormat(found);
        }
    }
    cursor.endEditBlock();
}
