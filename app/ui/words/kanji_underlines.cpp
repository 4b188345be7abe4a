#include "app/ui/words/kanji_underlines.h"

#include <QPainter>

KanjiUnderlines::KanjiUnderlines(QQuickItem *parent) : QQuickPaintedItem(parent)
{
    connect(this, &KanjiUnderlines::changed, this, [this] { update(); });
}

void KanjiUnderlines::paint(QPainter *painter)
{
    QPen pen(m_color, m_thickness, Qt::CustomDashLine, Qt::FlatCap);
    pen.setDashPattern({1, 1});
    painter->setPen(pen);
    for (const QRectF &line : std::as_const(m_lines))
        painter->drawLine(line.topLeft(), line.topRight());
}
