#pragma once
#include <QMutex>
#include <QObject>

#include <xcb/xcb.h>

class QWindow;

// The native windows that captures leave out. Qt may give a window another one.
class KeptOutWindows : public QObject
{
public:
    void add(QWindow &window);
    void remove(QWindow &window);
    QList<xcb_window_t> all() const; // for any thread

    bool eventFilter(QObject *object, QEvent *event) override;

private:
    void add(xcb_window_t window);
    void remove(xcb_window_t window);

    mutable QMutex m_mutex;
    QList<xcb_window_t> m_windows;
};
