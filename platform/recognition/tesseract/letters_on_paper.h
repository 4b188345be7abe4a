#pragma once
#include "platform/recognition/tesseract/pix.h"

// Paints over what isn't written on even, light paper: frames, what is drawn around and behind a text, and the sign
// with which a game waits for a key.
void keepLetters(Pix &picture, int largestLetters = 16384);
