#pragma once
#include <QLibrary>

#include <xcb/shm.h>

#include <atomic>

// Under Wayland the server refuses pictures of the screen. The program finds these functions before the library's own.
inline std::atomic<xcb_drawable_t> refused = XCB_NONE;
inline xcb_drawable_t unlessRefused(xcb_drawable_t drawable) { return drawable == refused ? XCB_NONE : drawable; }

xcb_get_image_cookie_t xcb_get_image(xcb_connection_t *x, uint8_t format, xcb_drawable_t drawable, int16_t left,
                                     int16_t top, uint16_t width, uint16_t height, uint32_t planes)
{
    static const auto own = decltype(&xcb_get_image)(QLibrary::resolve(u"xcb"_s, 1, "xcb_get_image"));
    return own(x, format, unlessRefused(drawable), left, top, width, height, planes);
}

xcb_shm_get_image_cookie_t xcb_shm_get_image(xcb_connection_t *x, xcb_drawable_t drawable, int16_t left, int16_t top,
                                             uint16_t width, uint16_t height, uint32_t planes, uint8_t format,
                                             xcb_shm_seg_t memory, uint32_t offset)
{
    static const auto own = decltype(&xcb_shm_get_image)(QLibrary::resolve(u"xcb-shm"_s, 0, "xcb_shm_get_image"));
    return own(x, unlessRefused(drawable), left, top, width, height, planes, format, memory, offset);
}
