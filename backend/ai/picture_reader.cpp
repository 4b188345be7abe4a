#include "backend/ai/picture_reader.h"
#include "platform/recognition/text_recogniser.h"

std::string textInPicture(const std::string &picture)
{
    static const std::unique_ptr<TextRecogniser> recogniser = loadTextRecogniser();
    const QImage image = QImage::fromData(QByteArray::fromBase64(QByteArray::fromStdString(picture)));
    if (!recogniser || image.isNull())
        return {};
    QStringList lines;
    for (const RecognisedLine &line : recogniser->recognise(image.convertToFormat(QImage::Format_RGB32), StopFlag()))
        lines << line.text;
    return lines.join(u'\n').toStdString();
}
