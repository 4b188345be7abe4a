#pragma once
#include "platform/desktop/screen_access.h"

#include <QRasterWindow>

// Covers one monitor with a picture of what it shows, dimmed, on which the user drags a rectangle.
class RegionSelector : public QRasterWindow
{
    Q_OBJECT
public:
    RegionSelector(const Monitor &monitor, QScreen &screen, QImage picture, const QString &hint);

Q_SIGNALS:
    void areaDragged(const Monitor &monitor, QRect area);
    void cancelled();

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    bool event(QEvent *event) override;

private:
    QPoint onMonitor(QPointF position) const;

    const Monitor m_monitor;
    const QString m_hint;
    const QImage m_picture;
    std::optional<QPointF> m_anchor; // a drag is under way
    QPointF m_end;
};
