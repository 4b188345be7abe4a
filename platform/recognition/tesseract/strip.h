#pragma once
#include "platform/recognition/tesseract/found_line.h"
#include "platform/recognition/tesseract/pix.h"

#include <QImage>

// What a strip shows beside the line, as multiples of the line's height.
constexpr double roomAtEnds = 0.2;
constexpr double roomAbove = 0.5; // and below: what is behind the letters shows there

// A line of a picture with what is around it, lying straight.
QImage stripOf(const QImage &picture, const FoundLine &line, double scale);

// The shade up to which this part of the pixels are, from the darkest on.
int shadeAt(double part, const Pix &picture);
bool hasLightLetters(const Pix &strip);
// Makes dark letters black, and what is behind them white, unless it is a scene.
PixPointer onWhite(const Pix &strip);
// Without what reaches the edge of the strip: letters don't, but a scene does.
PixPointer withoutScene(PixPointer ink);
