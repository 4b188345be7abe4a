#pragma once
#include <QString>

// Has the system look for the program's fonts, in the background, so that loadFonts() needn't wait for it.
void beginLoadingFonts();

// Loads the program's fonts, once, and makes them the default. Call it when the application object exists and before
// the first text.
void loadFonts();

inline constexpr QLatin1StringView fontFamily{"Pretendard JP"};
inline constexpr QLatin1StringView iconFontFamily{"tabler-icons"};
