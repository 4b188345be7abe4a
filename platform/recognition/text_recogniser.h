#pragma once
#include "platform/desktop/screen_access.h"

#include <QImage>
#include <QList>
#include <QRectF>

struct RecognisedWord
{
    QString text;
    QRectF box; // in pixels of the picture
};

struct RecognisedLine
{
    QString text; // as the recogniser writes it, with its spaces
    QList<RecognisedWord> words;
};

// Reads Japanese text. Used on one thread; throws a ScreenFailure.
class TextRecogniser
{
public:
    virtual ~TextRecogniser() = default;
    virtual int largestSide() const = 0;
    virtual QList<RecognisedLine> recognise(const QImage &picture, const StopFlag &stop) = 0;
    // The same of a picture that may be a little askew. Games never are.
    virtual QList<RecognisedLine> recognisePhoto(const QImage &picture, const StopFlag &stop)
    {
        return recognise(picture, stop);
    }
    // Reads a word written by hand, in one line.
    virtual QString recogniseHandwriting(const QImage &picture, const StopFlag &stop) = 0;
};

// Cheap, for the interface thread: whether loadTextRecogniser() can be expected to give one.
bool canRecogniseText();
// Loads the recogniser and its data, on the thread that will use it. None when the machine has none.
std::unique_ptr<TextRecogniser> loadTextRecogniser();
