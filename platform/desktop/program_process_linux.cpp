#include "platform/desktop/program_process.h"

#include <QGuiApplication>

#ifndef Q_OS_WIN
bool restrictLibrarySearch() { return true; } // it looks nowhere else

void identifyProcess(const QString &identity) { QGuiApplication::setDesktopFileName(identity); }
#endif
