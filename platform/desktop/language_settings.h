#pragma once
#include <QtGlobal>

// Windows reads and speaks Japanese once its user has added that language to it, in its settings. Elsewhere programs
// and packages bring that.
#ifdef Q_OS_WIN
inline constexpr bool hasLanguageSettings = true;
#else
inline constexpr bool hasLanguageSettings = false;
#endif

bool openLanguageSettings(); // false when they don't open
