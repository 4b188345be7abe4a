#pragma once
#include "app/native/tts/voice_engine.h"

// The Japanese voices.
class VoicevoxEngine : public VoiceEngine
{
public:
    VoicevoxEngine(const QString &dictionaryFolder, const QString &modelPath);

    // The bytes of a WAV file.
    virtual Task<QByteArray> synthesize(QString text, int styleId);

protected:
    std::exception_ptr requestFailure(const std::string &text) const override;
};
