#pragma once
#include <QString>

// Turns romaji into kana: syllables into hiragana, those in capital letters into katakana. An unfinished
// syllable at the end stays as it is, and so does everything that is no romaji.
QString toKana(const QString &text);

// The same, with hiragana alone; katakana in the text becomes hiragana too.
QString toHiragana(const QString &text);

// Hiragana in the text become katakana.
QString toKatakana(const QString &text);
