#pragma once
#include "tests/support/main_window.h"

// Brings a control into view, wherever other rows have pushed it: a page scrolls to what has the keyboard.
inline bool scrollTo(MainWindow &window, const QString &objectName)
{
    if (!waitUntil([&] { return window.find(objectName); }))
        return false;
    window.view().grabWindow(); // rows that have just come take their places
    window.find(objectName)->forceActiveFocus(Qt::TabFocusReason);
    return true;
}
