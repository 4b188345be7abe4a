#pragma once
#include "platform/state/provider.h"

// Reads the Japanese text of a picture, given as a file's bytes, line by line. What cannot be read has no lines; a
// picture too large to be looked at fails.
using OcrRecognizer = std::function<Task<QStringList>(QByteArray image)>;
extern const Provider<OcrRecognizer> ocrRecognizerProvider;
