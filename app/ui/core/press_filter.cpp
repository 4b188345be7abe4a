#include "app/ui/core/press_filter.h"

#include <QGuiApplication>
#include <QStyleHints>

PressFilter::PressFilter() { setAcceptedMouseButtons(Qt::LeftButton); }

void PressFilter::mousePressEvent(QMouseEvent *event)
{
    const QStyleHints &hints = *QGuiApplication::styleHints();
    const bool isSecond = event->timestamp() - m_last.time < ulong(hints.mouseDoubleClickInterval()) &&
                          (event->position() - m_last.place).manhattanLength() <= hints.mouseDoubleClickDistance();
    m_swallows = isSecond && m_content != m_last.content;
    m_last = {event->timestamp(), event->position(), m_swallows ? m_last.content : m_content};
    event->setAccepted(m_swallows);
}

// Follows the second press at once.
void PressFilter::mouseDoubleClickEvent(QMouseEvent *event) { event->setAccepted(m_swallows); }
