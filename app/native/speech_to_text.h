#pragma once
#include "platform/desktop/speech_recognizer.h"
#include "platform/state/provider.h"

#include <variant>

struct SttText
{
    QString text; // never blank
    bool operator==(const SttText &) const = default;
};
struct SttUnavailable // or nothing was understood
{
    bool isStopped = false; // by the program, which knows why
    bool operator==(const SttUnavailable &) const = default;
};
struct SttPermissionDenied
{
    bool operator==(const SttPermissionDenied &) const = default;
};
using SttResult = std::variant<SttText, SttUnavailable, SttPermissionDenied>;

class SttService : public KeptAlive
{
public:
    using Wait = std::function<Task<>(int milliseconds)>;
    explicit SttService(std::shared_ptr<SpeechRecognizer> recognizer, Wait wait = &sleepFor)
        : m_recognizer(std::move(recognizer)), m_wait(std::move(wait))
    {}
    // Listens for a Japanese word. Never fails.
    Task<SttResult> transcribeOnce();
    // When nobody waits for the word any more, or the microphone would hear the program itself.
    void stop()
    {
        if (m_result)
            end(*m_result, {.isStopped = true});
    }

private:
    Task<> listen(Completer<SttResult> result);
    void end(Completer<SttResult> result, SttUnavailable how);

    const std::shared_ptr<SpeechRecognizer> m_recognizer;
    const Wait m_wait;
    std::optional<Completer<SttResult>> m_result; // of the newest
};
extern const Provider<std::shared_ptr<SttService>> sttServiceProvider;

// None where the system can't listen: then nobody offers to.
extern const Provider<std::shared_ptr<SpeechRecognizer>> speechRecognizerProvider;
