#pragma once
#include "platform/state/provider.h"

// What is read aloud: each may have a voice of its own.
enum class VoiceSurface { word, example };

// The one way in which the program speaks.
class ReadAloudPlayer : public KeptAlive
{
public:
    // Ends when the text begins to be heard. Throws when it cannot be spoken.
    virtual Task<> speak(QString text, QString language, VoiceSurface surface) = 0;
};

extern const Provider<std::shared_ptr<ReadAloudPlayer>> readAloudPlayerProvider;
