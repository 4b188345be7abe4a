#pragma once
#include <QQuickPaintedItem>
#include <QSvgRenderer>

// One of the program's own drawings. An Image would load the plugins of all picture formats for it, at every start.
class SvgPicture : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString source READ source WRITE setSource NOTIFY sourceChanged)
public:
    explicit SvgPicture(QQuickItem *parent = nullptr);
    QString source() const { return m_source; }
    void setSource(const QString &source);
    void paint(QPainter *painter) override;

Q_SIGNALS:
    void sourceChanged();

private:
    QString m_source;
    QSvgRenderer m_drawing;
};
