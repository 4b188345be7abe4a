#include "platform/recognition/text_recogniser.h"

#ifdef Q_OS_LINUX
#include "platform/desktop/assets.h"
#include "platform/desktop/program_library.h"

#include <QFile>

// The module and its data.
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
    try {
        const ProgramLibrary module(moduleFolder() + QStringLiteral("/tesseract"));
        TextRecogniser *(*create)(const QString &) = module.function("createTextRecogniser");
        return std::unique_ptr<TextRecogniser>(create(moduleFolder()));
    } catch (const std::runtime_error &failure) {
        qWarning("Text recognition can't be loaded: %s", failure.what());
        return nullptr;
    }
}
#endif
