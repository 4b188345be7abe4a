#pragma once
#include <QPointF>
#include <QQuickItem>

// Lies over the pages and sees every press first. The second press of a double click is not meant for a page that the
// first one has opened, and the mouse's back button for nothing on a page.
class PressFilter : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int page MEMBER m_page) // the number of the one on top
public:
    PressFilter();

Q_SIGNALS:
    void backPressed();

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;

private:
    struct Press
    {
        ulong time = 0;
        QPointF place;
        int page = 0;
    };
    int m_page = 0;
    Press m_last;
    bool m_swallows = false;
};
