#pragma once
#include "app/domain/writing/ink.h"

#include <QByteArray>

// The ink as black lines on white, in a PNG file; nothing when there is no ink. Throws when it is more than anybody
// writes.
QByteArray pictureOfInk(const QList<InkStroke> &strokes);
