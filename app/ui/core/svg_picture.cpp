#include "app/ui/core/svg_picture.h"

SvgPicture::SvgPicture(QQuickItem *parent) : QQuickPaintedItem(parent)
{
    setAntialiasing(true);
    m_drawing.setAspectRatioMode(Qt::KeepAspectRatio);
}

void SvgPicture::setSource(const QString &source)
{
    if (source == m_source)
        return;
    m_source = source;
    m_drawing.load(source);
    Q_EMIT sourceChanged();
    update();
}

void SvgPicture::paint(QPainter *painter) { m_drawing.render(painter, boundingRect()); }
