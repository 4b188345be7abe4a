#pragma once
#include "platform/recognition/tesseract/ink.h"

// By how many degrees the lines of dark letters on light paper, or their columns, are turned to the right. 0 as well
// where none would be clearer if they were straight.
double leanOf(const PixPointer &picture);
