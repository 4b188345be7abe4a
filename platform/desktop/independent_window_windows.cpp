#include "platform/desktop/independent_window.h"

#include <QtGlobal>

#ifdef Q_OS_WIN
// No tools are hidden there.
void makeIndependent(QWindow &) {}
#endif
