#pragma once
#include <QPointF>
#include <QQuickItem>
#include <QVariant>

// Lies over what changes at a press, and sees every press first. The second press of a double click is not meant for
// what the first one has brought.
class PressFilter : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariant content MEMBER m_content) // tells what lies below from what comes in its place
public:
    PressFilter();

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;

private:
    struct Press
    {
        ulong time = 0;
        QPointF place;
        QVariant content;
    };
    QVariant m_content;
    Press m_last;
    bool m_swallows = false;
};
