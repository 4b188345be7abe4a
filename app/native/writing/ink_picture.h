#pragma once
#include "app/domain/writing/ink.h"

#include <QByteArray>

// The ink as black lines on white, in a PNG file; nothing when there is no ink. What was written in columns or several
// lines stands in one line there. Throws when it is more than anybody writes.
QByteArray pictureOfInk(QList<InkStroke> strokes);
