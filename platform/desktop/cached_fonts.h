#pragma once
#include <QString>

// Gives this program the fonts of a folder, before its first text, as the system remembers them from an earlier start:
// reading each file anew takes a tenth of a start. False where no system does that.
bool addCachedFonts(const QString &folder);
