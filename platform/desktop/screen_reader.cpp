#include "platform/desktop/screen_reader.h"

#include <QtGlobal>

#ifdef Q_OS_WIN
#include <qt_windows.h>

extern "C" __declspec(dllimport) BOOL WINAPI UiaClientsAreListening(); // which some headers lack

// Narrator leaves the system's own flag alone, and only listens. Qt calls its accessibility active for any program that
// has once looked at the window, a screen keyboard among them.
bool isScreenReaderActive()
{
    BOOL active = FALSE;
    SystemParametersInfoW(SPI_GETSCREENREADER, 0, &active, 0);
    return active || UiaClientsAreListening();
}
#else
#include <QAccessible>

bool isScreenReaderActive() { return QAccessible::isActive(); }
#endif
