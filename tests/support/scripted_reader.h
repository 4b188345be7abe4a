#pragma once
#include "app/native/writing/handwriting.h"

// Reads handwriting as the test says, when it says so.
class ScriptedReader : public HandwritingRecognizer
{
public:
    Completer<HandwritingResult> reading;
    qsizetype strokes = 0;

    Task<HandwritingResult> recognize(QList<InkStroke> ink) override
    {
        strokes = ink.size();
        reading = {};
        return reading.task();
    }
};
