#include "platform/desktop/upright_picture.h"

#include <QImageReader>

#include <cmath>

// Told by the first bytes; empty for any other format.
static QByteArray webFormatOf(QIODevice &source)
{
    const QByteArray start = source.peek(12);
    if (start.startsWith("\xff\xd8\xff"))
        return "jpeg";
    if (start.startsWith("\x89PNG"))
        return "png";
    if (start.startsWith("GIF8"))
        return "gif";
    return start.startsWith("RIFF") && start.endsWith("WEBP") ? "webp" : QByteArray();
}

QImage uprightPicture(QIODevice &source, int largestSide, qint64 mostPixels)
{
    // Not every format can be scaled while it is read: a page scanned at 600 dpi then needs more than Qt allows.
    [[maybe_unused]] static const bool allowed = (QImageReader::setAllocationLimit(512), true);
    const QByteArray webFormat = webFormatOf(source); // most pictures: these need no other decoder
    QImageReader reader(&source, webFormat);
    reader.setAutoTransform(true);
    reader.setAutoDetectImageFormat(webFormat.isEmpty());
    reader.setDecideFormatFromContent(webFormat.isEmpty());
    const QSizeF size = reader.size();
    const double scale = std::min(largestSide / std::max(size.width(), size.height()),
                                  std::sqrt(double(mostPixels) / (size.width() * size.height())));
    if (!size.isEmpty() && scale < 1)
        reader.setScaledSize((size * scale).toSize().expandedTo({1, 1}));
    const QImage picture = reader.read();
    if (picture.isNull())
        throw std::runtime_error("unreadable picture: " + reader.errorString().toStdString());
    return picture;
}

QImage webPicture(QIODevice &source, int largestSide)
{
    if (webFormatOf(source).isEmpty())
        throw std::runtime_error("not a picture for the web");
    return uprightPicture(source, largestSide);
}
