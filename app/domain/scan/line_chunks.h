#pragma once
#include <QStringList>

// Packs the lines of a text into pieces that the backend takes for segmentation, each of at most 200 UTF-16 units.
// A line that is longer is cut, though never within a character.
QStringList chunkForSegmentation(const QString &text);
