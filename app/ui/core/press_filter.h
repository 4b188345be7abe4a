#pragma once
#include <QPointF>
#include <QPointer>
#include <QQuickItem>

// Lies over everything in a window, menus included, and sees every press first. The second press of a double click is
// not meant for what the first one has brought under the pointer, nor is an Enter pressed twice on a button for the
// text field that has the focus since the first. What gets the focus by itself shows it to who has been working with
// the keyboard: after a wait, say, when a sheet closes or the window is used again.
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
    bool swallowsEnter(const QKeyEvent &press);
    QQuickItem *pressedIn(QQuickItem &item, const QPointF &scenePosition) const;

    struct Press
    {
        quint64 time = 0;
        QPointF place;
        QPointer<QQuickItem> pressed;
    };
    Press m_last; // that had an effect
    struct Enter
    {
        quint64 time = 0;
        bool isInText = true;
    };
    Enter m_lastEnter;
    bool m_swallows = false;
    bool m_usesKeyboard = false;
};
