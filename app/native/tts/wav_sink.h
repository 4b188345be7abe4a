#pragma once
#include "platform/state/provider.h"

class SoundPlayer;

// Plays one sound at a time, given as a whole WAV file: a new one cuts off the one before it.
class WavSink : public KeptAlive
{
public:
    // Completes `begun` when the sound begins. Ends when it has been heard, or was cut off by another or by `stop`.
    // Throws when it breaks off.
    virtual Task<> play(QByteArray wav, bool followSilentSwitch, Completer<> begun) = 0;
    virtual Task<> stop() = 0;
    // While a listening session runs, sounds take the audio focus; from the next one on.
    virtual void setListenSession(bool running) = 0;
};
std::shared_ptr<WavSink> newWavSink(std::unique_ptr<SoundPlayer> player);
extern const Provider<std::shared_ptr<WavSink>> wavSinkProvider;
