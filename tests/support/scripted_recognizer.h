#pragma once
#include "platform/desktop/speech_recognizer.h"

// Hears what the test says.
class ScriptedRecognizer : public SpeechRecognizer
{
public:
    bool works = true;
    bool isPermitted = true;
    bool breaks = false; // when it is to listen
    Heard say;           // while it listens, and afterwards
    int stops = 0;

    Task<bool> initialise() override { return Task<bool>::ready(works); }
    Task<bool> hasPermission() override { return Task<bool>::ready(isPermitted); }
    Task<> listen(std::chrono::seconds, Heard heard) override
    {
        if (breaks)
            return Task<>::failed(std::make_exception_ptr(std::runtime_error("no microphone")));
        say = heard;
        return Task<>::ready();
    }
    Task<> stop() override
    {
        ++stops;
        return Task<>::ready();
    }
};
