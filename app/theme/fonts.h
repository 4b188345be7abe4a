#pragma once
#include <QString>

// Loads the program's fonts and makes them the default. Call once, after the application object exists and before
// the first window.
void loadFonts();

inline constexpr QLatin1StringView fontFamily{"Pretendard JP"};
inline constexpr QLatin1StringView iconFontFamily{"tabler-icons"};
