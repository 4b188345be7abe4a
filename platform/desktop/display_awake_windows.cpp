#include "platform/desktop/display_awake.h"

#include <QtGlobal>

#ifdef Q_OS_WIN
#include <qt_windows.h>

void keepDisplayOn(bool on) { SetThreadExecutionState(on ? ES_CONTINUOUS | ES_DISPLAY_REQUIRED : ES_CONTINUOUS); }
#endif
