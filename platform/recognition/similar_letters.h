#pragma once
#include <QString>

// Small kana look like large ones once their size is lost. No word begins with one, or ends with っ.
QString withLargeKana(QString text);

// Some kana look like kanji. Alone among other letters, kanji is what they are.
void tellKanjiFromKana(QString &text);
