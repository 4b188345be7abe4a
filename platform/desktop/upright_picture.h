#pragma once
#include <QImage>

class QIODevice;

// Reads a picture of any format as it is meant to be seen. A larger one than asked for is scaled down while it is read,
// so that what cameras make fits into memory. Fails with what is wrong with the picture.
QImage uprightPicture(QIODevice &source, int largestSide, qint64 mostPixels = 9'000'000);
