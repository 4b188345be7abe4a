#pragma once
#include "platform/recognition/text_recognizer.h"

#include <functional>

// Helps a recognizer that reads large letters well, but skips small ones, low pictures and letters that stand alone.
using Reader = std::function<QList<RecognizedLine>(const QImage &picture)>;

QList<RecognizedLine> readEnlarged(const QImage &picture, int largestSide, const Reader &read);

// A word written by hand, in one line of dark ink on white.
QString readHandwriting(const QImage &picture, int largestSide, const Reader &read);
