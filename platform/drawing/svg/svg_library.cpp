#include "platform/drawing/svg/svg_library.h"

#include <librsvg/rsvg.h>

template <typename T>
using Held = std::unique_ptr<T, void (*)(T *)>;

extern "C" Q_DECL_EXPORT bool drawSvg(const QByteArray &svg, QImage &picture)
{
    const Held<RsvgHandle> drawing(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8 *>(svg.constData()), gsize(svg.size()), nullptr),
        [](RsvgHandle *handle) { g_object_unref(handle); });
    if (!drawing)
        return false;
    const Held<cairo_surface_t> surface(cairo_image_surface_create_for_data(picture.bits(), CAIRO_FORMAT_ARGB32,
                                                                            picture.width(), picture.height(),
                                                                            int(picture.bytesPerLine())),
                                        &cairo_surface_destroy);
    const Held<cairo_t> painter(cairo_create(surface.get()), &cairo_destroy);
    const RsvgRectangle whole{0, 0, double(picture.width()), double(picture.height())};
    const bool isDrawn = rsvg_handle_render_document(drawing.get(), painter.get(), &whole, nullptr);
    cairo_surface_flush(surface.get());
    return isDrawn;
}
