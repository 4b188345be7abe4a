#pragma once
#include "platform/recognition/tesseract/pix.h"

// What stands side by side, several letters apart, such as two columns or a menu beside an article. Each is read by
// itself, in this order. `picture` has dark letters on light paper, and nothing else.
QList<QRect> blocksOf(const Pix &picture);
