#include "app/ui/core/picture_file.h"

#include "l10n/texts.h"

#include <QImageReader>
#include <QStandardPaths>

FileKind pictureFiles()
{
    QStringList extensions = u"jpg jpeg png bmp gif apng"_s.split(u' ');
    const QList<QByteArray> formats = QImageReader::supportedImageFormats();
    for (const char *format : {"webp", "tif", "tiff"}) { // some systems come without the plugins for these
        if (formats.contains(format))
            extensions << QString::fromLatin1(format);
    }
    return {textOf("settings.profile.pictures"), extensions};
}

QString picturesFolder() { return QStandardPaths::writableLocation(QStandardPaths::PicturesLocation); }

static Task<std::optional<QString>> pickPicture(const QString &title)
{
    return chooseFile(title, pictureFiles(), picturesFolder());
}

constinit const Provider<PictureFilePicker> pictureFilePickerProvider{
    [](Ref) -> PictureFilePicker { return &pickPicture; }};
