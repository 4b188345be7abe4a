#include "platform/desktop/cached_fonts.h"

#ifdef Q_OS_LINUX
#include <QFile>

#include <fontconfig/fontconfig.h>

bool addCachedFonts(const QString &folder)
{
    const QByteArray path = QFile::encodeName(folder);
    return FcConfigAppFontAddDir(nullptr, reinterpret_cast<const FcChar8 *>(path.constData())) == FcTrue;
}
#endif
