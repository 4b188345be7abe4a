#pragma once
#include "app/domain/writing/ink.h"
#include "platform/channels/channels.h"
#include "platform/state/provider.h"

// Reads what was written by hand.
class HandwritingRecognizer
{
public:
    virtual ~HandwritingRecognizer() = default;
    // Never fails: what goes wrong is a result.
    virtual Task<HandwritingResult> recognize(QList<InkStroke> strokes) = 0;
    virtual Task<bool> isModelReady() = 0;
};

// Has the program around `app` read a picture of the ink.
class BridgeHandwritingRecognizer : public HandwritingRecognizer
{
public:
    explicit BridgeHandwritingRecognizer(std::shared_ptr<Channels> channels) : m_channels(std::move(channels)) {}
    Task<HandwritingResult> recognize(QList<InkStroke> strokes) override;
    Task<bool> isModelReady() override;

private:
    const std::shared_ptr<Channels> m_channels;
};

class UnsupportedHandwritingRecognizer : public HandwritingRecognizer
{
public:
    Task<HandwritingResult> recognize(QList<InkStroke>) override
    {
        return Task<HandwritingResult>::ready(HandwritingUnsupported{});
    }
    Task<bool> isModelReady() override { return Task<bool>::ready(false); }
};

// Whether handwriting is offered at all.
extern const Provider<bool> handwritingSupportedProvider;
extern const Provider<std::shared_ptr<HandwritingRecognizer>> handwritingRecognizerProvider;

// Whether the system reads Japanese: one recognizer does so in pictures and in ink. While it can't, it is asked again
// whenever the user comes back from another program, where they may have added that.
class TextRecognitionReady : public AsyncNotifier<bool>
{
    Q_OBJECT
public:
    Task<bool> build() override;

private:
    Task<> lookAgain();
};
extern const NotifierProvider<TextRecognitionReady> textRecognitionReadyProvider;
