#include "backend/ai/picture_reader.h"
#include "platform/recognition/text_recognizer.h"

std::string textInPicture(const std::string &picture)
{
    static const std::unique_ptr<TextRecognizer> recognizer = loadTextRecognizer();
    const QImage image = QImage::fromData(QByteArray::fromBase64(QByteArray::fromStdString(picture)));
    if (!recognizer || image.isNull())
        return {};
    QStringList lines;
    for (const RecognizedLine &line : recognizer->recognize(image.convertToFormat(QImage::Format_RGB32), StopFlag()))
        lines << line.text;
    return lines.join(u'\n').toStdString();
}
