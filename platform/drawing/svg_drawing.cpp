#include "platform/drawing/svg_drawing.h"

#include "platform/desktop/program_library.h"
#include "platform/drawing/svg/svg_library.h"

QImage drawSvg(const QByteArray &svg, QSize pixels)
{
    static const ProgramLibrary library(programLibraryPath(QStringLiteral("tamiro_svg")));
    static DrawSvg *const draw = library.function("drawSvg");
    QImage picture(pixels, QImage::Format_ARGB32_Premultiplied);
    if (picture.isNull())
        throw std::runtime_error("a drawing has no size, or is too large");
    picture.fill(Qt::transparent);
    if (!draw(svg, picture))
        throw std::runtime_error("this is no drawing");
    return picture;
}
