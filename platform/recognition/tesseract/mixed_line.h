#pragma once
#include "platform/recognition/tesseract/letters.h"

// A line as it is read, before it is put together.
struct ReadLine
{
    QString text; // with spaces
    QList<Letter> letters;
    QRectF box;
};

double certaintyOf(const ReadLine &line); // of 100
bool isCertainlyKorean(const Letter &letter);

// Korean hides some of the Japanese beside it: 月 달 is read as 셔 달. The same line, read as nothing but Japanese, has
// these letters, and is certain of them.
ReadLine withCertainJapanese(const ReadLine &mixed, const ReadLine &japanese);
