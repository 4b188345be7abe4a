#pragma once
#include <QQuickView>

// The main window: 1120 by 820 at first and never smaller than 960 by 680, except on a screen with less room.
class HostWindow : public QQuickView
{
    Q_OBJECT
public:
    HostWindow();

    // Runs the program until this window is closed, whatever others are open, and gives its exit code.
    int runUntilClosed();

protected:
    void exposeEvent(QExposeEvent *event) override;

private:
    void followScreen();
    void yieldToScreen();
    void fitIntoScreen();

    bool m_hasFrame = false;
    QMetaObject::Connection m_following;
};
