#include "platform/async/last_writes.h"

#include <QAbstractEventDispatcher>
#include <QCoreApplication>

int detail::writesUnderWay = 0;
bool detail::isProgramEnding = false;

void detail::endWrite()
{
    --writesUnderWay;
    // Windows would go on waiting for a message in the turn in which the last write ends.
    if (auto *dispatcher = QCoreApplication::eventDispatcher())
        dispatcher->interrupt();
}

void endLastWrites()
{
    QCoreApplication::processEvents(); // what is still to happen in this turn may write, too
    while (detail::writesUnderWay > 0)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}
