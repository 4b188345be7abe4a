#include "app/ui/core/wheel_beside.h"

#include <QCoreApplication>
#include <QQuickWindow>

void WheelBeside::wheelEvent(QWheelEvent *event)
{
    const QPointF place = event->scenePosition();
    const QRectF page = m_page->mapRectToScene(m_page->boundingRect());
    const QPointF nearest(qBound(page.left(), place.x(), page.right() - 1), place.y());
    event->setAccepted(false);
    if (nearest == place) // nothing in the page took it
        return;
    QWheelEvent moved(nearest, event->globalPosition() + nearest - place, event->pixelDelta(), event->angleDelta(),
                      event->buttons(), event->modifiers(), event->phase(), event->inverted(), event->source(),
                      event->pointingDevice());
    QCoreApplication::sendEvent(window(), &moved);
    event->setAccepted(moved.isAccepted());
}
