#include "platform/desktop/window_width.h"

#include <QtGlobal>

#ifdef Q_OS_LINUX
// Window managers take the maximise button from whatever has a greatest size.
void limitWidth(QWindow &, int) {}
#endif
