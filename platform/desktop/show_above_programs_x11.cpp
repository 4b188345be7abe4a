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

static xcb_atom_t atom(xcb_connection_t *x, const QByteArray &name)
{
    const X11Reply<xcb_intern_atom_reply_t> reply(
        xcb_intern_atom_reply(x, xcb_intern_atom(x, false, quint16(name.size()), name.constData()), nullptr));
    return reply ? reply->atom : XCB_ATOM_NONE;
}

enum Change : quint32 { Remove, Add };

// Asked for once the window is there: window managers wipe out what is set while they still put away a hidden one.
static void ask(xcb_connection_t *x, xcb_window_t window, Change change, const QByteArray &state)
{
    const X11Reply<xcb_get_geometry_reply_t> place(xcb_get_geometry_reply(x, xcb_get_geometry(x, window), nullptr));
    if (!place)
        return;
    const quint32 fromProgram = 1;
    xcb_client_message_event_t wish{};
    wish.response_type = XCB_CLIENT_MESSAGE;
    wish.format = 32;
    wish.window = window;
    wish.type = atom(x, "_NET_WM_STATE");
    std::ranges::copy(std::array<quint32, 4>{change, atom(x, "_NET_WM_STATE_" + state), XCB_ATOM_NONE, fromProgram},
                      wish.data.data32);
    xcb_send_event(x, false, place->root, XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                   reinterpret_cast<const char *>(&wish));
}

void showAbovePrograms(QWindow &window)
{
    const auto *application = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!application) {
        window.show();
        return;
    }
    xcb_connection_t *x = application->connection(); // Qt's own, so that everything arrives in this order
    const auto id = xcb_window_t(window.winId());
    leadOwnGroup(x, id);
    window.show();
    ask(x, id, Add, "ABOVE");
    ask(x, id, Add, "SKIP_TASKBAR");         // where it would get a button of its own, outside its program's group
    ask(x, id, Remove, "DEMANDS_ATTENTION"); // as KDE supposes of what comes without the keyboard
    xcb_flush(x);
}
#endif
