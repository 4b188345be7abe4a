#pragma once
#include "app/domain/writing/ink.h"

// The ink of a word as it would be written in one line from left to right, when it is written downwards, in columns or
// in several lines; else as it is. Every stroke must have a point.
QList<InkStroke> inOneLine(const QList<InkStroke> &strokes);
