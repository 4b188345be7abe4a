#include "app/ui/core/picture_file.h"

#include "l10n/texts.h"
#include "platform/desktop/file_dialog.h"

#include <QStandardPaths>

static Task<std::optional<QString>> pickPicture(const QString &title)
{
    static const QStringList extensions = QStringLiteral("jpg jpeg png bmp webp gif tif tiff apng").split(u' ');
    return chooseFile(title, {textOf("settings.profile.pictures"), extensions},
                      QStandardPaths::writableLocation(QStandardPaths::PicturesLocation));
}

constinit const Provider<PictureFilePicker> pictureFilePickerProvider{
    [](Ref) -> PictureFilePicker { return &pickPicture; }};
