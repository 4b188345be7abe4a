#pragma once
#include "platform/recognition/tesseract/pix.h"

// Paints over what isn't written in dark letters on light paper: frames, what is drawn around and behind a text, and
// the sign with which a game waits for a key. No letter has a part larger than `largestPart`.
void keepLetters(Pix &picture, int letterSize, int largestPart);
// Paints over what is smaller than a letter and no part of one: leaves, gravel, the grain of a photo.
void removeSpecks(Pix &picture, int letterSize);
