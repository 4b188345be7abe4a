#include "backend/server/pieces.h"

#include <QCoreApplication>
#include <QTimer>

void sendPieces(const HttpExchange &exchange, const QList<QByteArray> &pieces, std::chrono::milliseconds pause,
                const std::function<void()> &last)
{
    if (exchange.callerHasGone())
        return;
    if (pieces.isEmpty())
        return last();
    exchange.send(pieces.first());
    QTimer::singleShot(pause, qApp, [=] { sendPieces(exchange, pieces.sliced(1), pause, last); });
}
