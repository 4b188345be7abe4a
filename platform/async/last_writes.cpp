#include "platform/async/last_writes.h"

#include <QCoreApplication>

int detail::writesUnderWay = 0;
bool detail::isProgramEnding = false;

void endLastWrites()
{
    QCoreApplication::processEvents(); // what is still to happen in this turn may write, too
    while (detail::writesUnderWay > 0)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}
