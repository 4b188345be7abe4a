#include "platform/desktop/show_above_programs.h"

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

enum Change : quint32 { Remove, Add };

// Asked for once the window is there: window managers wipe out what is set while they still put away a hidden one.
static void ask(xcb_connection_t *connection, const X11Connection &x, xcb_window_t window, Change change,
                const char *state, const char *secondState = nullptr)
{
    const quint32 fromProgram = 1;
    xcb_client_message_event_t wish{};
    wish.response_type = XCB_CLIENT_MESSAGE;
    wish.format = 32;
    wish.window = window;
    wish.type = x.atom("_NET_WM_STATE");
    std::ranges::copy(std::array<quint32, 4>{change, x.atom(state), secondState ? x.atom(secondState) : 0, fromProgram},
                      wish.data.data32);
    xcb_send_event(connection, false, x.root(),
                   XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                   reinterpret_cast<const char *>(&wish));
}

void showAbovePrograms(QWindow &window)
{
    const auto *application = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!application) {
        window.show();
        return;
    }
    // Over Qt's own connection, so that everything arrives in this order.
    const auto id = xcb_window_t(window.winId());
    leadOwnGroup(application->connection(), id);
    window.show();
    const X11Connection x;
    // Outside its program's group, a tool would get a button of its own on the taskbar.
    ask(application->connection(), x, id, Add, "_NET_WM_STATE_ABOVE", "_NET_WM_STATE_SKIP_TASKBAR");
    // KDE takes a window that comes without the keyboard for one that wants it.
    ask(application->connection(), x, id, Remove, "_NET_WM_STATE_DEMANDS_ATTENTION");
    xcb_flush(application->connection());
}
#endif
