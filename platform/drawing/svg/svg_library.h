#pragma once
#include <QImage>

// What the library beside the program offers.
using DrawSvg = bool(const QByteArray &svg, QImage &picture);
