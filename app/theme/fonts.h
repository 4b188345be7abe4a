#pragma once
#include <QString>

// Loads the program's fonts, once, and makes them the default. Call it when the application object exists and before
// the first text.
void loadFonts();

inline constexpr QLatin1StringView fontFamily{"Pretendard JP"};
inline constexpr QLatin1StringView iconFontFamily{"tabler-icons"};
