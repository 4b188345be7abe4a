#pragma once
#include "platform/desktop/screen_access.h"
#include "platform/recognition/tesseract/pix.h"

// Dark letters on white, made of light ones on a scene or in a see-through box: each pixel is as dark as a stroke
// covers it, whatever is behind. Small things in the scene remain, too.
PixPointer lightLettersAsInk(const Pix &picture, const StopFlag &stop);
