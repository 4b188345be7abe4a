#pragma once
#include "tests/support/main_window.h"

// Clicks the control, waits until `happened`, and clicks the same place again as the second half of a double click:
// quicker than the user could see what the first one did.
template <typename F>
bool doubleClickAround(MainWindow &window, const QString &objectName, F happened)
{
    if (!QTest::qWaitFor([&] { return window.find(objectName); }))
        return false;
    window.view().grabWindow();
    const QQuickItem *item = window.find(objectName);
    const QPoint place = item->mapToScene(item->boundingRect().center()).toPoint();
    QTest::mouseClick(&window.view(), Qt::LeftButton, {}, place);
    if (!QTest::qWaitFor(happened) || !QTest::qWaitFor([&] { return window.isSettled(); }))
        return false;
    window.view().grabWindow();
    QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval; // which testlib had added
    QTest::mouseClick(&window.view(), Qt::LeftButton, {}, place);
    return true;
}
