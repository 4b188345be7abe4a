#pragma once
#include <QColor>
#include <QQuickPaintedItem>

// The dotted lines under the kanji of a text; `lines` are rectangles, of which the upper edge is drawn. Not a Shape:
// without a graphics card, Qt 6.4 draws one that is scrolled out of view over whatever lies there.
class KanjiUnderlines : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QList<QRectF> lines MEMBER m_lines NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)
    Q_PROPERTY(qreal thickness MEMBER m_thickness NOTIFY changed)
public:
    explicit KanjiUnderlines(QQuickItem *parent = nullptr);
    void paint(QPainter *painter) override;

Q_SIGNALS:
    void changed();

private:
    QList<QRectF> m_lines;
    QColor m_color = Qt::black;
    qreal m_thickness = 1;
};
