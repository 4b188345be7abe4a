#pragma once
#include "platform/desktop/show_above_programs.h"

#include <QWindow>

inline void bringToFront(QWindow &window)
{
    window.setWindowStates(window.windowStates() & ~Qt::WindowMinimized);
    window.raise();
    comeToUser(window);
}
