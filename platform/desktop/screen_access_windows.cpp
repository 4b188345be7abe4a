#include "platform/desktop/screen_access.h"

#ifdef Q_OS_WIN
// Still to be written: until then the program runs there without reading the screen.
std::unique_ptr<ScreenAccess> systemScreenAccess() { return nullptr; }
#endif
