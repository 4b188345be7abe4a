#include "platform/desktop/screen_reader.h"

#include <QtGlobal>

#ifdef Q_OS_WIN
#include <qt_windows.h>

bool isScreenReaderActive()
{
    // Qt calls its accessibility active for any program that looks at the window, a screen keyboard among
    // them.
    BOOL active = FALSE;
    return SystemParametersInfoW(SPI_GETSCREENREADER, 0, &active, 0) && active;
}
#else
#include <QAccessible>

bool isScreenReaderActive() { return QAccessible::isActive(); }
#endif
