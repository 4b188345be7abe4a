#include "platform/desktop/x11_hotkeys.h"

#include <xcb/xcb_keysyms.h>

static constexpr quint16 modifiers = XCB_MOD_MASK_CONTROL | XCB_MOD_MASK_SHIFT;
// Caps Lock and Num Lock count as modifiers, too.
static constexpr std::array<quint16, 4> lockStates{0, XCB_MOD_MASK_LOCK, XCB_MOD_MASK_2,
                                                   XCB_MOD_MASK_LOCK | XCB_MOD_MASK_2};

bool Hotkeys::grab()
{
    ungrab();
    m_keys = {keyFor('o'), keyFor('r')};
    for (const xcb_keycode_t key : m_keys) {
        for (const quint16 locks : lockStates) {
            const X11Reply<xcb_generic_error_t> refused(
                xcb_request_check(m_x, xcb_grab_key_checked(m_x, false, m_x.root(), quint16(modifiers | locks), key,
                                                            XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC)));
            if (refused || !key) { // another program has it
                ungrab();
                return false;
            }
        }
    }
    return true;
}

void Hotkeys::ungrab()
{
    for (const xcb_keycode_t key : m_keys) {
        for (const quint16 locks : lockStates)
            xcb_ungrab_key(m_x, key, m_x.root(), quint16(modifiers | locks));
    }
    m_keys = {};
    xcb_flush(m_x);
}

std::optional<ScreenAccess::Hotkey> Hotkeys::pressed(const xcb_key_press_event_t &event) const
{
    if (event.time == m_released)
        return {};
    if (event.detail == m_keys[0])
        return ScreenAccess::Hotkey::Once;
    return event.detail == m_keys[1] ? std::optional(ScreenAccess::Hotkey::Toggle) : std::nullopt;
}

xcb_keycode_t Hotkeys::keyFor(xcb_keysym_t symbol) const
{
    const std::unique_ptr<xcb_key_symbols_t, decltype(&xcb_key_symbols_free)> symbols(xcb_key_symbols_alloc(m_x),
                                                                                      xcb_key_symbols_free);
    const std::unique_ptr<xcb_keycode_t, FreeReply> codes(xcb_key_symbols_get_keycode(symbols.get(), symbol));
    return codes ? codes.get()[0] : 0;
}
