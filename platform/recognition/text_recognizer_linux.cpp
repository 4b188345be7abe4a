#include "platform/recognition/text_recognizer.h"

#ifdef Q_OS_LINUX
#include "platform/desktop/assets.h"
#include "platform/desktop/program_library.h"

#include <QFile>

// The module and its data.
static const QString &moduleFolder()
{
    static const QString folder = folderBesideProgram(u"recognition"_s);
    return folder;
}

bool canRecognizeText() { return !moduleFolder().isEmpty() && QFile::exists(moduleFolder() + u"/jpn.traineddata"_s); }

std::unique_ptr<TextRecognizer> loadTextRecognizer()
{
    if (!canRecognizeText())
        return nullptr;
    try {
        const ProgramLibrary module(moduleFolder() + u"/tesseract"_s);
        TextRecognizer *(*create)(const QString &) = module.function("createTextRecognizer");
        return std::unique_ptr<TextRecognizer>(create(moduleFolder()));
    } catch (const std::runtime_error &failure) {
        qWarning("Text recognition can't be loaded: %s", failure.what());
        return nullptr;
    }
}
#endif
