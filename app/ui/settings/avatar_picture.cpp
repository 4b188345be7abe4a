#include "app/ui/settings/avatar_picture.h"

#include "app/ui/core/overlays.h"
#include "platform/async/background.h"
#include "platform/desktop/upright_picture.h"

#include <QBuffer>
#include <QFile>
#include <QPainter>

// No picture of a user is shown larger, and every upload stays small.
static constexpr int largestSide = 1024;

static QImage pictureIn(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw std::runtime_error("unreadable file: " + file.errorString().toStdString());
    return uprightPicture(file, 4 * largestSide);
}

QByteArray squarePicture(const QImage &picture, const QRectF &frame)
{
    const QRectF source(frame.x() * picture.width(), frame.y() * picture.height(), frame.width() * picture.width(),
                        frame.height() * picture.height());
    const int side = qBound(1, qRound(source.width()), largestSide);

    QImage square(side, side, QImage::Format_RGB32);
    square.fill(Qt::white); // JPEG knows no transparency
    const QImage cut = picture.copy(source.toAlignedRect() & picture.rect())
                           .scaled(side, side, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    QPainter(&square).drawImage(0, 0, cut);

    QByteArray bytes;
    QBuffer buffer(&bytes);
    if (!square.save(&buffer, "JPEG", 85))
        throw std::runtime_error("the picture cannot be written as JPEG");
    return bytes;
}

static Task<std::optional<QByteArray>> cropAvatar(Ref ref, QString path)
{
    const Task<QImage> picture = readInBackground([path] { return pictureIn(path); });
    const QVariant frame = co_await ref.read(overlaysProvider)
                               ->showDialog({qmlType(u"Tamiro.Settings"_s, u"PictureCropper"_s),
                                             {{u"reading"_s, QVariant::fromValue(Reply(picture))}}});
    if (!frame.isValid())
        co_return std::nullopt;
    co_return co_await inBackground(
        [picture = picture.result(), frame = frame.toRectF()] { return squarePicture(picture, frame); });
}

constinit const Provider<AvatarCropper> avatarCropperProvider{
    [](Ref ref) -> AvatarCropper { return [ref](const QString &path) { return cropAvatar(ref, path); }; }};
