#include "platform/desktop/screen_reader.h"

#include <QtGlobal>

#ifdef Q_OS_WIN
#include <QSettings>

#include <qt_windows.h>

extern "C" __declspec(dllimport) BOOL WINAPI UiaClientsAreListening(); // which some headers lack

// Narrator leaves the system's flag alone and listens to the windows, but a screen keyboard does so, too, and its users
// see what they write. So its own mark counts, as long as somebody listens: a crash leaves the mark behind.
static bool isNarratorReading()
{
    const QSettings narrator(u"HKEY_CURRENT_USER\\Software\\Microsoft\\Narrator\\NoRoam"_s, QSettings::NativeFormat);
    return narrator.value(u"RunningState"_s).toInt() != 0 && UiaClientsAreListening();
}

bool isScreenReaderActive()
{
    BOOL active = FALSE;
    SystemParametersInfoW(SPI_GETSCREENREADER, 0, &active, 0);
    return active || isNarratorReading();
}
#else
#include <QAccessible>

bool isScreenReaderActive() { return QAccessible::isActive(); }
#endif
