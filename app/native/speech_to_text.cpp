#include "app/native/speech_to_text.h"

#include "platform/async/ended.h"

using namespace std::chrono_literals;

static constexpr int longestInMilliseconds = 8000;

Task<SttResult> SpeechToTextService::transcribeOnce()
{
    try {
        co_return co_await listen();
    } catch (...) {
        co_return SttUnavailable();
    }
}

Task<SttResult> SpeechToTextService::listen()
{
    if (!m_recogniser)
        co_return SttUnavailable();
    if (!co_await m_recogniser->initialise())
        co_return co_await m_recogniser->hasPermission() ? SttResult(SttUnavailable()) : SttPermissionDenied();

    const Completer<SttResult> result;
    const auto heard = [result](const QString &words, SpeechRecogniser::Kind kind) {
        const QString text = words.trimmed();
        if (kind == SpeechRecogniser::Final)
            result.complete(text.isEmpty() ? SttResult(SttUnavailable()) : SttText{text});
    };
    co_await m_recogniser->listen({.locale = QStringLiteral("ja-JP"), .longestPause = 6s}, heard);
    m_wait(longestInMilliseconds).whenDone([result, recogniser = m_recogniser](const Task<> &) {
        if (result.isDone())
            return;
        ended(recogniser->stop()).detach();
        result.complete(SttUnavailable());
    });
    co_return co_await result.task();
}

constinit const Provider<std::shared_ptr<SpeechRecogniser>> speechRecogniserProvider{
    [](Ref) { return systemSpeechRecogniser(); }};

constinit const Provider<std::shared_ptr<SttService>> sttServiceProvider{[](Ref ref) -> std::shared_ptr<SttService> {
    return std::make_shared<SpeechToTextService>(ref.watch(speechRecogniserProvider));
}};
