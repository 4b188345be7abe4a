#include "platform/desktop/x11_kept_out_windows.h"

#include <QPlatformSurfaceEvent>
#include <QWindow>

void KeptOutWindows::add(QWindow &window)
{
    window.installEventFilter(this);
    add(xcb_window_t(window.winId()));
}

void KeptOutWindows::remove(QWindow &window)
{
    window.removeEventFilter(this);
    remove(xcb_window_t(window.winId()));
}

QList<xcb_window_t> KeptOutWindows::all() const
{
    const QMutexLocker lock(&m_mutex);
    return m_windows;
}

bool KeptOutWindows::eventFilter(QObject *object, QEvent *event)
{
    if (event->type() != QEvent::PlatformSurface)
        return false;
    const auto window = xcb_window_t(static_cast<QWindow *>(object)->winId());
    const auto change = static_cast<QPlatformSurfaceEvent *>(event)->surfaceEventType();
    if (change == QPlatformSurfaceEvent::SurfaceCreated)
        add(window);
    else
        remove(window);
    return false;
}

void KeptOutWindows::add(xcb_window_t window)
{
    const QMutexLocker lock(&m_mutex);
    if (!m_windows.contains(window))
        m_windows.append(window);
}

void KeptOutWindows::remove(xcb_window_t window)
{
    const QMutexLocker lock(&m_mutex);
    m_windows.removeAll(window);
}
