#pragma once
#include "platform/onnx/ort_runtime.h"

#include <QByteArray>

#include <nlohmann/json_fwd.hpp>

// One voice, as its file in the pack describes it. Throws when that isn't what the models take.
struct SupertonicStyle
{
    static SupertonicStyle fromJson(const nlohmann::json &file);

    std::vector<float> styleTtl;
    std::vector<float> styleDp;
};

// Four models that make Korean speech. Everything here takes long and is used by one thread.
class SupertonicSynthesizer
{
public:
    SupertonicSynthesizer(const QString &packFolder, const QString &runtimeLibrary, int threads);

    // Samples from -1 to 1, 44,100 a second.
    std::vector<float> synthesize(const QString &text, const SupertonicStyle &style) const;

private:
    const std::vector<int> m_indexer;
    const OrtRuntime m_runtime;
    const OrtSessionHandle m_durationPredictor;
    const OrtSessionHandle m_textEncoder;
    const OrtSessionHandle m_vectorEstimator;
    const OrtSessionHandle m_vocoder;
};

// How long the speech is to be, from the seconds that the model predicts.
struct SpeechLength
{
    explicit SpeechLength(const std::vector<float> &prediction);
    std::int64_t samples;
    std::int64_t frames; // of the latent
};

// The bytes of a WAV file.
QByteArray encodeWav16(std::span<const float> samples);

nlohmann::json readJsonFile(const QString &path);
