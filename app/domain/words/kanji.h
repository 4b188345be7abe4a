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
