#include "platform/sound/speech_engine.h"

using namespace std::chrono_literals;

SystemSpeech::NoVoice::NoVoice(const QString &language)
    : std::runtime_error("no voice of this system speaks " + language.toStdString()), language(language)
{}

SystemSpeech::SystemSpeech() : SystemSpeech(&Engine::create) {}

SystemSpeech::SystemSpeech(OwnLoop<Engine>::Make createEngine) : m_engine(u"speech"_s, createEngine) {}

SystemSpeech::~SystemSpeech()
{
    if (m_request)
        m_request->end();
}

Task<> SystemSpeech::start(Utterance utterance, bool untilDone)
{
    const auto request = std::make_shared<Request>(std::move(utterance), untilDone);
    if (const auto before = std::exchange(m_request, request))
        before->end();
    m_engine.call([request](Engine &engine) { engine.say(request); });
    return outcomeOf(request);
}

Task<> SystemSpeech::stop()
{
    if (const auto request = std::exchange(m_request, nullptr))
        request->end();
    if (!m_engine.object() || m_engine.object()->isQuiet())
        return Task<>::ready();
    const Completer<> quiet;
    m_engine.call([quiet](Engine &engine) { engine.stop(quiet); });
    return withTimeLimit(quiet.task(), 2s);
}

Task<QList<SystemSpeech::Voice>> SystemSpeech::voices()
{
    const Completer<QList<Voice>> listed;
    m_engine.call(
        [listed](Engine &engine) { callOnInterface([listed, voices = engine.voices()] { listed.complete(voices); }); });
    return withTimeLimit(listed.task(), 15s);
}
