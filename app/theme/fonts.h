#pragma once
#include <QString>

// Has the system look for the program's fonts, in the background, so that loadFonts() needn't wait for it.
void beginLoadingFonts();

// Loads the program's fonts, once, and makes them the default. Call it when the application object exists and before
// the first text.
void loadFonts();

// Until the next frame, Qt 6.4 copies a picture of all letters for each that is new on the screen. That takes hundreds
// of megabytes for a page of Japanese, and gigabytes for a chapter or with coloured edges.
inline constexpr bool newLettersAreCostly = QT_VERSION < QT_VERSION_CHECK(6, 8, 0);

inline constexpr QLatin1StringView fontFamily{"Pretendard JP"};
inline constexpr QLatin1StringView iconFontFamily{"tabler-icons"};
