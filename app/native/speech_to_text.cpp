#include "app/native/speech_to_text.h"

#include "platform/async/ended.h"

using namespace std::chrono_literals;

static constexpr int longestInMilliseconds = 8000;

Task<SttResult> SttService::transcribeOnce()
{
    const Completer<SttResult> result;
    m_result = result;
    try {
        co_await listen(result);
    } catch (...) {
        result.complete(SttUnavailable());
    }
    co_return co_await result.task();
}

Task<> SttService::listen(Completer<SttResult> result)
{
    if (!m_recognizer)
        co_return result.complete(SttUnavailable());
    if (!co_await m_recognizer->initialise()) {
        const bool isPermitted = co_await m_recognizer->hasPermission();
        co_return result.complete(isPermitted ? SttResult(SttUnavailable()) : SttPermissionDenied());
    }
    if (result.isDone())
        co_return;

    const auto heard = [result](const QString &words, SpeechRecognizer::Kind kind) {
        const QString text = words.trimmed();
        if (kind == SpeechRecognizer::Final)
            result.complete(text.isEmpty() ? SttResult(SttUnavailable()) : SttText{text});
    };
    co_await m_recognizer->listen(6s, heard);
    m_wait(longestInMilliseconds).whenDone([this, self = shared_from_this(), result](const Task<> &) {
        end(result, {});
    });
}

void SttService::end(Completer<SttResult> result, SttUnavailable how)
{
    if (result.isDone())
        return;
    if (m_recognizer)
        ended(m_recognizer->stop()).detach();
    result.complete(how);
}

constinit const Provider<std::shared_ptr<SpeechRecognizer>> speechRecognizerProvider{
    [](Ref) { return systemSpeechRecognizer(); }};

constinit const Provider<std::shared_ptr<SttService>> sttServiceProvider{
    [](Ref ref) { return std::make_shared<SttService>(ref.watch(speechRecognizerProvider)); }};
