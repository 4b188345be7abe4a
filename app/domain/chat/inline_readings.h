#pragma once
#include "app/domain/chat/reply_sources.h"

// Models write readings into their replies, "食べる（たべる）", although the program shows its own above the kanji. All
// of this leaves code and the targets of links alone.

// Without the readings behind words with kanji.
QString withoutGeneratedPronunciations(const QString &text);

// The readings in the text that those of `ranges` already give.
QList<TextRange> redundantReadingAnnotations(const QString &text, const QList<TextRange> &ranges);
QString withoutRedundantReadings(const QString &text, const QList<TextRange> &ranges);

// The runs of kanji and kana that hold a kanji.
QList<TextRange> japaneseRuns(const QString &text);
bool holdsReadableKanji(QStringView word);
