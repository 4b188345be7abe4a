#include "platform/desktop/cached_fonts.h"

#ifdef Q_OS_WIN
bool addCachedFonts(const QString &) { return false; }
#endif
