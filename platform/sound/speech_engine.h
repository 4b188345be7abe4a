#pragma once
#include "platform/sound/playing.h"
#include "platform/sound/system_speech.h"

struct SystemSpeech::Request : Playing
{
    Request(Utterance utterance, bool untilDone) : Playing{untilDone}, utterance(std::move(utterance)) {}
    const Utterance utterance;
};

// No voice needs more for a text.
inline std::chrono::milliseconds longestTime(const SystemSpeech::Utterance &utterance)
{
    return std::chrono::milliseconds(utterance.rate < 0 ? 1500 : 500) * utterance.text.size();
}

// Has the system speak, on a thread of its own.
class SystemSpeech::Engine : public QObject
{
public:
    static std::unique_ptr<Engine> create();

    virtual bool isQuiet() const = 0;                       // for any thread
    virtual void say(std::shared_ptr<Request> request) = 0; // in place of what is still said
    virtual void stop(const Completer<> &quiet) = 0;
    virtual QList<Voice> voices() = 0;
};
