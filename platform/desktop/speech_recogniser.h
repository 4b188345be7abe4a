#pragma once
#include "platform/async/task.h"

#include <QString>

#include <chrono>
#include <functional>

// Writes down what is said into the microphone, once for each call of `listen`.
class SpeechRecogniser : public KeptAlive
{
public:
    enum Kind { Partial, Intermediate, Final };
    enum Mode { Confirmation, Dictation }; // a word or two, or whole sentences
    struct Options
    {
        QString locale;
        Mode mode = Confirmation;
        std::chrono::seconds longestPause; // after which it ends by itself
        bool partialResults = true;
        bool onDevice = true;
        int sampleRate = 0; // its own
        bool punctuates = false;
        bool vibrates = false;
        bool endsOnError = false;
    };
    using Heard = std::function<void(QString words, Kind kind)>;

    virtual Task<bool> initialise() = 0; // whether it can be used
    virtual Task<bool> hasPermission() = 0;
    virtual Task<> listen(Options options, Heard heard) = 0;
    virtual Task<> stop() = 0;
};

// None where the system can't listen.
std::shared_ptr<SpeechRecogniser> systemSpeechRecogniser();
