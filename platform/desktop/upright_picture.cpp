#include "platform/desktop/upright_picture.h"

#include <QImageReader>

#include <cmath>

QImage uprightPicture(QIODevice &source, int largestSide, qint64 mostPixels)
{
    // Not every format can be scaled while it is read: a page scanned at 600 dpi then needs more than Qt allows.
    [[maybe_unused]] static const bool allowed = (QImageReader::setAllocationLimit(512), true);
    QImageReader reader(&source);
    reader.setAutoTransform(true);
    reader.setDecideFormatFromContent(true);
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
