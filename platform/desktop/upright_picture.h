#pragma once
#include <QImage>

class QIODevice;

// Reads a picture of any format as it is meant to be seen. A larger one than asked for is scaled down while it is read,
// so that what cameras make fits into memory. Fails with what is wrong with the picture.
QImage uprightPicture(QIODevice &source, int largestSide, qint64 mostPixels = 9'000'000);

// The same for a picture from the network, which may have been made to do harm: only JPEG, PNG, WebP and GIF are read,
// told by their content.
QImage webPicture(QIODevice &source, int largestSide);
