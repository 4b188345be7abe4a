#include "app/ui/shell/press_filter.h"

#include <QGuiApplication>
#include <QStyleHints>

PressFilter::PressFilter() { setAcceptedMouseButtons(Qt::LeftButton | Qt::BackButton); }

void PressFilter::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::BackButton) {
        Q_EMIT backPressed();
        return;
    }
    const QStyleHints &hints = *QGuiApplication::styleHints();
    const bool isSecond = event->timestamp() - m_last.time < ulong(hints.mouseDoubleClickInterval()) &&
                          (event->position() - m_last.place).manhattanLength() <= hints.mouseDoubleClickDistance();
    m_swallows = isSecond && m_page != m_last.page;
    m_last = {event->timestamp(), event->position(), m_swallows ? m_last.page : m_page};
    event->setAccepted(m_swallows);
}

// Follows the second press at once.
void PressFilter::mouseDoubleClickEvent(QMouseEvent *event) { event->setAccepted(m_swallows); }
