#include "runner/bridge/pictures.h"

#include "platform/desktop/screen_access.h"
#include "platform/desktop/upright_picture.h"
#include "runner/bridge/saved_region.h"

#include <QBuffer>
#include <QCryptographicHash>
#include <QImageReader>
#include <QtEndian>

static int longerSide(QSize size) { return std::max(size.width(), size.height()); }

QImage decodedPicture(const QByteArray &file, int largestSide, bool makeSmaller)
{
    QBuffer buffer;
    buffer.setData(file);
    buffer.open(QIODevice::ReadOnly);
    const QSize size = QImageReader(&buffer).size();
    if (!makeSmaller && !(fitsCaptureLimits(size) && longerSide(size) <= largestSide))
        throw ScreenFailure(ScreenFailure::Invalid);
    buffer.seek(0);
    try {
        return makeSmaller ? uprightPicture(buffer, largestSide) : uprightPicture(buffer, largestSide, mostPixels);
    } catch (const std::runtime_error &) {
        throw ScreenFailure(ScreenFailure::Invalid);
    }
}

QImage opaque(QImage frame)
{
    QImage result = std::move(frame).convertToFormat(QImage::Format_RGB32); // a large one isn't copied
    for (int y = 0; y < result.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(result.scanLine(y));
        std::for_each(line, line + result.width(), [](QRgb &pixel) { pixel |= 0xff000000; });
    }
    return result;
}

bool showsTheSame(const QImage &opaqueFrame, const QImage &other)
{
    return opaqueFrame.size() == other.size() &&
           memcmp(opaqueFrame.constBits(), other.constBits(), size_t(other.sizeInBytes())) == 0;
}

QString frameKey(const QImage &opaqueFrame)
{
    char head[12] = {'B', 'G', '0', '1'};
    qToLittleEndian(quint32(opaqueFrame.width()), head + 4);
    qToLittleEndian(quint32(opaqueFrame.height()), head + 8);
    QCryptographicHash hash(QCryptographicHash::Sha256);
    hash.addData(QByteArrayView(head, sizeof(head)));
    for (int y = 0; y < opaqueFrame.height(); ++y)
        hash.addData(QByteArrayView(opaqueFrame.constScanLine(y), qsizetype(opaqueFrame.width()) * 4));
    return QString::fromLatin1(hash.result().toHex());
}

QByteArray asPng(const QImage &picture, int largestSide)
{
    const double scale = std::min(1.0, double(largestSide) / longerSide(picture.size()));
    const QSize size(std::max(1, int(picture.width() * scale)), std::max(1, int(picture.height() * scale)));
    const QImage shown = scale < 1 ? picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation) : picture;
    static constexpr int quickRatherThanSmall = 80;
    QByteArray file;
    QBuffer buffer(&file);
    if (!buffer.open(QIODevice::WriteOnly) || !shown.save(&buffer, "PNG", quickRatherThanSmall) ||
        file.size() > largestPicture)
        return {};
    return file;
}
