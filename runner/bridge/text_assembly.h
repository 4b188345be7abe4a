#pragma once
#include "platform/recognition/text_recognizer.h"

// Makes text of what a recognizer has found: without the small kana above kanji, and without the spaces it puts between
// Japanese characters.

bool containsKanji(const QString &text);
// A space for each run of white space between two words, none between two Japanese characters.
QString collapseWhitespace(const QString &text);
// Only the lines with kanji or kana, when there are any: scores and clocks beside a game's text do not count.
QString japaneseLinesOnly(const QString &text);

// One text for each line that has one, and is no reading aid. Without `plain` it is as the recognizer wrote it.
QStringList assembledLines(const QList<RecognizedLine> &lines, bool plain);
