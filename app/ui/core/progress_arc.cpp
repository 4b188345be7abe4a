#include "app/ui/core/progress_arc.h"

#include <QPainter>

ProgressArc::ProgressArc(QQuickItem *parent) : QQuickPaintedItem(parent)
{
    setAntialiasing(true);
    connect(this, &ProgressArc::changed, this, [this] { update(); });
}

void ProgressArc::paint(QPainter *painter)
{
    constexpr int circle = 360 * 16; // QPainter counts in sixteenths of a degree, against the clock, from the right
    painter->setPen(QPen(m_color, m_strokeWidth, Qt::SolidLine, m_flat ? Qt::FlatCap : Qt::RoundCap));
    const qreal inset = m_strokeWidth / 2 + 0.5;
    painter->drawArc(boundingRect().adjusted(inset, inset, -inset, -inset), qRound((0.25 - m_start) * circle),
                     qRound(-m_sweep * circle));
}
