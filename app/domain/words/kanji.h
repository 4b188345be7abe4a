#pragma once
#include <QString>

#include <algorithm>

constexpr bool isKanjiRune(char32_t character)
{
    return (character >= 0x4e00 && character <= 0x9faf) || (character >= 0x3400 && character <= 0x4dbf);
}

inline bool holdsKanji(const QString &text)
{
    return std::any_of(text.begin(), text.end(), [](QChar c) { return isKanjiRune(c.unicode()); });
}

// Katakana as hiragana; the mark for long vowels stays.
inline QString kataToHira(QString text)
{
    for (QChar &character : text) {
        if (character >= QChar(0x30a1) && character <= QChar(0x30f6))
            character = QChar(character.unicode() - 0x60);
    }
    return text;
}
