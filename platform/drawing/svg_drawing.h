#pragma once
#include <QImage>

// Draws an SVG file of any kind into a picture of this size. Throws with the reason when that can't be, as always on
// Windows, where the library for it can't be had. Any thread.
QImage drawSvg(const QByteArray &svg, QSize pixels);
