#pragma once
#include "platform/recognition/text_recognizer.h"

// What Tesseract reads as one letter. Of its place only the beginning is certain: the rest of its box often belongs to
// its neighbours.
struct Letter
{
    QString text;
    double start;     // along the line
    float confidence; // of 100
    bool beginsWord;
};

// Puts a line together. `text` is the line as Tesseract writes it, with spaces.
RecognizedLine lineOf(QString text, QList<Letter> letters, const QRectF &box);
