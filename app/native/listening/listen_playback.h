#pragma once
#include "platform/async/task.h"

// What reads a list aloud, as the system's own buttons and other programs' sounds act on it.
class ListenPlayback
{
public:
    virtual ~ListenPlayback() = default;
    virtual void play() = 0;
    virtual void toggle() = 0; // between playing and paused
    virtual void skipNext() = 0;
    virtual void skipPrevious() = 0;
    // These end when nothing is heard of it any more.
    virtual Task<> pause() = 0;
    virtual Task<> stopSession() = 0;
    // Pauses for something else that is to be heard. What this cuts off is read again later.
    virtual void giveWay() = 0;
};
