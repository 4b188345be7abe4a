#pragma once
#include <QQuickPaintedItem>
#include <QSvgRenderer>

// One of the program's own drawings. An Image would load the plugins of all picture formats for it, at every start.
class SvgPicture : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString source READ source WRITE setSource NOTIFY sourceChanged)
    Q_PROPERTY(QColor color READ color WRITE setColor NOTIFY colorChanged) // of what is drawn in `currentColor`
public:
    explicit SvgPicture(QQuickItem *parent = nullptr);
    QString source() const { return m_source; }
    void setSource(const QString &source);
    QColor color() const { return m_color; }
    void setColor(const QColor &color);
    void paint(QPainter *painter) override;

Q_SIGNALS:
    void sourceChanged();
    void colorChanged();

private:
    void load();

    QString m_source;
    QColor m_color = Qt::black;
    QSvgRenderer m_drawing;
};
