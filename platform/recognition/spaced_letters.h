#pragma once
#include "platform/recognition/text_recognizer.h"

// Windows takes each letter of Japanese for a word, and writes a blank between any two words.
#ifdef Q_OS_WIN
inline constexpr bool recognizerSpacesLetters = true;
#else
inline constexpr bool recognizerSpacesLetters = false;
#endif

// With words that reach from gap to gap: a small っ by itself looks like a reading above the next line's kanji. The
// texts keep their blanks, and have an ideographic space for each gap, as between the words of a list.
QList<RecognizedLine> withWords(QList<RecognizedLine> lines);
// What such a line says: only its gaps, and the blanks between Latin words, are left.
QString withoutLetterSpacing(QString line);
