#include "platform/desktop/show_above_programs.h"

#include <QtGlobal>

#ifdef Q_OS_WIN
#include <QWindow>

void showAbovePrograms(QWindow &window) { window.show(); } // its flags say the rest
#endif
