#pragma once
#include <QByteArray>
#include <QList>

// A text in pieces of at most so many characters, never cut within one. An empty text is one empty piece.
inline QList<QByteArray> piecesOf(const QByteArray &text, int characters)
{
    QList<QByteArray> pieces;
    qsizetype start = 0;
    int length = 0;
    for (qsizetype at = 0; at < text.size(); ++at) {
        const bool isCharacter = (uchar(text[at]) & 0xC0) != 0x80;
        if (isCharacter && length++ == characters) {
            pieces << text.sliced(start, at - start);
            start = at;
            length = 1;
        }
    }
    return pieces << text.sliced(start);
}
