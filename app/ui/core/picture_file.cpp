#include "app/ui/core/picture_file.h"

#include "l10n/texts.h"

#include <QStandardPaths>

FileKind pictureFiles()
{
    static const QStringList extensions = QStringLiteral("jpg jpeg png bmp webp gif tif tiff apng").split(u' ');
    return {textOf("settings.profile.pictures"), extensions};
}

QString picturesFolder() { return QStandardPaths::writableLocation(QStandardPaths::PicturesLocation); }

static Task<std::optional<QString>> pickPicture(const QString &title)
{
    return chooseFile(title, pictureFiles(), picturesFolder());
}

constinit const Provider<PictureFilePicker> pictureFilePickerProvider{
    [](Ref) -> PictureFilePicker { return &pickPicture; }};
