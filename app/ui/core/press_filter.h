#pragma once
#include <QPointF>
#include <QPointer>
#include <QQuickItem>
#include <QTimer>

// Lies over everything in a window, menus included, and sees every press first. The second press of a double click is
// not meant for what the first one has brought under the pointer, nor is an Enter pressed twice on a button for the
// text field that has the focus since the first. A control that is hidden leaves the focus to its neighbour, and the
// second Enter isn't for that either: Qt takes the focus only from what is disabled or destroyed. A key that bounces is
// pressed once. What gets the focus by itself shows it to who has been working with the keyboard: after a wait, say,
// when a sheet closes or the window is used again.
class PressFilter : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
public:
    PressFilter();

protected:
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    bool eventFilter(QObject *window, QEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;

private:
    void showFocus();
    void leaveHidden();
    bool swallowsSecond(const QKeyEvent &press);
    QQuickItem *pressedIn(QQuickItem &item, const QPointF &scenePosition) const;

    struct Press
    {
        quint64 time = 0;
        QPointF place;
        QPointer<QQuickItem> pressed;
    };
    Press m_last;   // that had an effect
    struct KeyPress // of Enter or the space bar
    {
        int key = 0;
        quint64 time = 0;
        quint64 released = 0;
        bool isInText = true;
        QPointer<QQuickItem> left; // by the focus since, for being hidden
    };
    KeyPress m_lastKey;
    QTimer m_sinceHiding;
    bool m_swallows = false;
    bool m_usesKeyboard = false;
};
