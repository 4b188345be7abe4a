#pragma once
#include "platform/recognition/tesseract/pix.h"

// The dark pixels of a picture, as a mask.
PixPointer inkOf(const Pix &picture);
int letterSizeIn(const Pix &picture); // that of its larger letters
// How wide the lines are that letters in such a mask are drawn with.
int lineWidthOf(const Pix &ink);
