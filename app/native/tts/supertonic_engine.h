#pragma once
#include "app/native/tts/voice_engine.h"

// The Korean voices.
class SupertonicEngine : public VoiceEngine
{
public:
    explicit SupertonicEngine(const QString &packFolder);

    // The bytes of a WAV file: 16 bits, one channel, 44,100 samples a second. A voice is named as "F1" is.
    virtual Task<QByteArray> synthesize(QString text, QString voice);
};
