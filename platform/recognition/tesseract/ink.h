#pragma once
#include <QImage>
#include <QList>

// Pictures here are in Format_Grayscale8.

// Dark letters on light paper, whatever the picture has.
QImage darkOnLight(const QImage &picture);
// Only near-white counts as ink: white letters with a dark outline stand out of whatever is behind them.
QImage nearWhiteAsInk(const QImage &picture);

struct InkRow
{
    int top;
    int height;
    int bottom() const { return top + height; }
};
// From the top down, each as high as its ink.
QList<InkRow> rowsOfInk(const QImage &picture);

// Furigana is misread together with what stands below it. Paints over each low row close above a higher one, and takes
// it out of the rows.
void blankFurigana(QImage &picture, QList<InkRow> &rows);
