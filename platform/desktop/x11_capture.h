#pragma once
#include "platform/desktop/x11_connection.h"

// Reads pictures of the screen and of single windows, whatever covers them.
class X11Capture
{
public:
    X11Capture() = default;
    ~X11Capture();
    X11Capture(const X11Capture &) = delete;
    X11Capture &operator=(const X11Capture &) = delete;

    const X11Connection &connection() const { return m_x; }
    QImage area(QRect area, const QList<xcb_window_t> &keptOut, const StopFlag &stop);
    // Without its frame. `size` is what the window had the last time, or empty, and becomes what it has now.
    QImage window(xcb_window_t window, QSize &size, const StopFlag &stop);

private:
    class Frozen;
    class Picture;
    struct TopLevel;

    QList<TopLevel> topLevels(QRect area) const;
    xcb_window_t topLevelOf(xcb_window_t window) const;
    bool isComposited() const;
    void keepPictures(const StopFlag &stop);
    QImage compose(const QList<TopLevel> &windows, QRect area);
    QRegion shapeOf(const TopLevel &window) const;
    QImage read(xcb_drawable_t drawable, QRect part, bool translucent = false);
    const uchar *readShared(xcb_drawable_t drawable, QRect part);
    bool share(size_t size);

    const X11Connection m_x;
    quint32 m_segment = 0; // memory that the server writes into
    uchar *m_shared = nullptr;
    size_t m_sharedSize = 0;
    bool m_keepsPictures = false;
};
