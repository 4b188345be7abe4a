#pragma once
#include "platform/recognition/text_recognizer.h"

// Windows takes each letter of Japanese for a word, and writes a blank between any two words.
#ifdef Q_OS_WIN
inline constexpr bool recognizerSpacesLetters = true;
#else
inline constexpr bool recognizerSpacesLetters = false;
#endif

// With an ideographic space where the picture has a gap, as between the words of a list.
QList<RecognizedLine> withGaps(QList<RecognizedLine> lines);
// What such a line says: only its gaps, and the blanks between Latin words, are left.
QString withoutLetterSpacing(QString line);
