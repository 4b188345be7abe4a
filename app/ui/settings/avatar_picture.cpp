#include "app/ui/settings/avatar_picture.h"

#include "app/ui/core/overlays.h"
#include "platform/async/background.h"
#include "platform/desktop/upright_picture.h"

#include <QBuffer>
#include <QFile>
#include <QPainter>

// No picture of a user is shown larger, and every upload stays small.
static constexpr int largestSide = 1024;

QByteArray squarePicture(const QString &path, const QRectF &frame)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw std::runtime_error("unreadable file: " + file.errorString().toStdString());
    const QImage picture = uprightPicture(file, 4 * largestSide);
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
    const QVariant frame =
        co_await ref.read(overlaysProvider)
            ->showDialog({qmlType(QStringLiteral("Tamiro.Settings"), QStringLiteral("PictureCropper")),
                          {{QStringLiteral("source"), QUrl::fromLocalFile(path)}}});
    if (!frame.isValid())
        co_return std::nullopt;
    if (frame.toRectF().isEmpty())
        throw std::runtime_error("the picture cannot be shown");
    co_return co_await inBackground([=] { return squarePicture(path, frame.toRectF()); });
}

constinit const Provider<AvatarCropper> avatarCropperProvider{
    [](Ref ref) -> AvatarCropper { return [ref](const QString &path) { return cropAvatar(ref, path); }; }};
