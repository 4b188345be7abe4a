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

bool canRecognizeText()
{
    // The build goes on without the last two when they can't be fetched.
    static const QStringList needed{u"/jpn.traineddata"_s, u"/line_finder.onnx"_s, u"/libonnxruntime.so"_s};
    return !moduleFolder().isEmpty() &&
           std::ranges::all_of(needed, [](const QString &file) { return QFile::exists(moduleFolder() + file); });
}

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
