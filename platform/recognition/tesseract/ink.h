#pragma once
#include <QImage>
#include <QList>
#include <QRect>

#include <allheaders.h>

#include <memory>
#include <optional>

struct DestroyPix
{
    void operator()(Pix *pix) const { pixDestroy(&pix); }
};
using PixPointer = std::unique_ptr<Pix, DestroyPix>; // here of 8 bits, shades of grey, unless it says otherwise

PixPointer greyOf(const QImage &picture);
PixPointer cutOut(const Pix &picture, const QRect &area);

// A mask of one bit.
PixPointer inkOf(const Pix &picture);
// How wide the lines are that letters in such a mask are drawn with.
int lineWidthOf(const Pix &ink);

bool isMostlyDark(const Pix &picture);
// Whether what is written stands in a box or on a page rather than right on a scene.
bool hasEvenPaper(const Pix &picture);
PixPointer inverted(const Pix &picture);
// Takes the shadows from the photo of a page.
PixPointer evenlyLit(const Pix &picture);
// Only near-white counts as ink: white letters with a dark outline stand out of whatever is behind them.
PixPointer nearWhiteAsInk(const Pix &picture);

// Leaves out frames, what stands around and behind a text, and the sign that waits for a key at its end.
void keepLetters(Pix *picture, int largestUsual = 16384);
int letterSizeIn(const Pix &picture);    // of the larger ones
bool isMostlySpecks(const Pix &picture); // the noise of a photo

struct InkRow
{
    int top;
    int height;
    int bottom() const { return top + height; }
};

// Of the number of black pixels in each row. Takes it over.
QList<InkRow> inkRowsOf(Numa *pixels);

// Lines of dark letters on light paper, one below the other. Furigana is painted over.
struct Page
{
    PixPointer picture;
    QList<InkRow> rows;
    int letterSize = 0;  // of the larger ones
    bool turned = false; // to the left, because it is written from top to bottom
    int letterHeight() const;
    // Where the only line is, when it has just a few letters.
    std::optional<QRect> shortLine() const;
};
Page pageOf(PixPointer picture);
