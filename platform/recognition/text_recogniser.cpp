#include "platform/recognition/text_recogniser.h"

#include "platform/desktop/assets.h"

#include <QDir>
#include <QLibrary>

static const QString &moduleFolder()
{
    static const QString folder = folderBesideProgram(QStringLiteral("recognition"));
    return folder;
}

bool canRecogniseText()
{
    return !moduleFolder().isEmpty() && QFile::exists(moduleFolder() + QStringLiteral("/jpn.traineddata"));
}

std::unique_ptr<TextRecogniser> loadTextRecogniser()
{
    if (!canRecogniseText())
        return nullptr;
    QLibrary module(moduleFolder() + QStringLiteral("/tesseract"));
    const auto create = reinterpret_cast<TextRecogniser *(*)(const QString &)>(module.resolve("createTextRecogniser"));
    if (!create) {
        qWarning("Text recognition can't be loaded: %s", qPrintable(module.errorString()));
        return nullptr;
    }
    return std::unique_ptr<TextRecogniser>(create(moduleFolder()));
}
