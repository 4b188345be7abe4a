#include "platform/desktop/independent_window.h"

#include <QtGlobal>

#ifdef Q_OS_LINUX
#include "platform/desktop/x11_connection.h"

#include <QGuiApplication>
#include <QWindow>

#include <array>

// The window manager's hints: nine numbers, of which the first tells which others count.
static void leadOwnGroup(xcb_connection_t *x, xcb_window_t window)
{
    const X11Reply<xcb_get_property_reply_t> read(xcb_get_property_reply(
        x, xcb_get_property(x, false, window, XCB_ATOM_WM_HINTS, XCB_ATOM_WM_HINTS, 0, 9), nullptr));
    std::array<quint32, 9> hints{};
    if (read && read->format == 32)
        std::copy_n(static_cast<const quint32 *>(xcb_get_property_value(read.get())),
                    qMin(read->value_len, quint32(hints.size())), hints.begin());
    const quint32 hasGroup = 1 << 6;
    hints.front() |= hasGroup;
    hints.back() = window;
    xcb_change_property(x, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_HINTS, XCB_ATOM_WM_HINTS, 32, hints.size(),
                        hints.data());
}

// Outside its program's group, a tool would get a button of its own there.
static void stayOffTaskbar(xcb_connection_t *x, xcb_window_t window)
{
    const X11Connection names;
    const xcb_atom_t skip = names.atom("_NET_WM_STATE_SKIP_TASKBAR");
    xcb_change_property(x, XCB_PROP_MODE_REPLACE, window, names.atom("_NET_WM_STATE"), XCB_ATOM_ATOM, 32, 1, &skip);
}

void makeIndependent(QWindow &window)
{
    // Over Qt's own connection, what is set here arrives after the window's creation and before it is shown.
    if (const auto *application = qApp->nativeInterface<QNativeInterface::QX11Application>();
        application && !window.isVisible()) {
        leadOwnGroup(application->connection(), xcb_window_t(window.winId()));
        stayOffTaskbar(application->connection(), xcb_window_t(window.winId()));
    }
}
#endif
