#include "platform/sound/speech_engine.h"

#ifdef Q_OS_WIN
#include "platform/desktop/sapi_windows.h"

#include <QWinEventNotifier>

using Microsoft::WRL::ComPtr;

namespace {

QString textOf(ISpObjectToken &token, const wchar_t *name)
{
    wchar_t *text = nullptr;
    if (FAILED(token.GetStringValue(name, &text)))
        return {};
    const QString copy = QString::fromWCharArray(text);
    CoTaskMemFree(text);
    return copy;
}

// "411", or "409;9" for a voice of several.
QString localeOf(ISpObjectToken &token)
{
    ComPtr<ISpDataKey> attributes;
    wchar_t *languages = nullptr;
    if (FAILED(token.OpenKey(L"Attributes", &attributes)) ||
        FAILED(attributes->GetStringValue(L"Language", &languages)))
        return {};
    const LCID language = QString::fromWCharArray(languages).section(u';', 0, 0).toUInt(nullptr, 16);
    CoTaskMemFree(languages);
    wchar_t name[LOCALE_NAME_MAX_LENGTH] = L"";
    LCIDToLocaleName(language, name, LOCALE_NAME_MAX_LENGTH, 0);
    return QString::fromWCharArray(name).replace(u'-', u'_');
}

SystemSpeech::Voice voiceOf(ISpObjectToken &token) { return {textOf(token, nullptr), localeOf(token)}; }

class WindowsSpeechEngine : public SystemSpeech::Engine
{
public:
    ~WindowsSpeechEngine() override
    {
        m_notifier.reset();
        m_speech.Reset();
        if (m_hasCom)
            CoUninitialize();
    }

    bool isQuiet() const override { return m_quiet; }

    void say(std::shared_ptr<SystemSpeech::Request> request) override
    {
        if (!request->wanted)
            return;
        m_said = nullptr;
        try {
            begin();
            checkSpeech(m_speech->SetVoice(voiceFor(request->utterance).Get()));
            checkSpeech(m_speech->SetRate(long(request->utterance.rate * 10)));
            const std::wstring text = request->utterance.text.toStdWString();
            m_quiet = false;
            checkSpeech(m_speech->Speak(text.c_str(), SPF_ASYNC | SPF_PURGEBEFORESPEAK | SPF_IS_NOT_XML, &m_stream));
            m_said = request;
            callOnInterface([request] { request->begun.complete(); });
        } catch (...) {
            m_quiet = true;
            callOnInterface([request, failure = std::current_exception()] { request->fail(failure); });
        }
    }

    void stop(const Completer<> &quiet) override
    {
        if (m_speech)
            m_speech->Speak(nullptr, SPF_PURGEBEFORESPEAK, nullptr);
        m_said = nullptr; // whoever stops it has ended it
        m_quiet = true;
        callOnInterface([quiet] { quiet.complete(); });
    }

    QList<SystemSpeech::Voice> voices() override
    {
        QList<SystemSpeech::Voice> voices;
        try {
            begin();
            for (const auto &token : speechTokens(SPCAT_VOICES, nullptr))
                voices.append(voiceOf(*token.Get()));
        } catch (const std::exception &failure) {
            qWarning("The system's voices can't be listed: %s", failure.what());
        }
        return voices;
    }

private:
    // On the thread that speaks, which the constructor isn't.
    void begin()
    {
        if (!m_hasCom)
            checkSpeech(CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED));
        m_hasCom = true;
        if (m_speech)
            return;
        ComPtr<ISpVoice> speech;
        checkSpeech(CoCreateInstance(CLSID_SpVoice, nullptr, CLSCTX_ALL, IID_PPV_ARGS(&speech)));
        const ULONGLONG ends = 1ull << SPEI_END_INPUT_STREAM | 1ull << SPEI_RESERVED1 | 1ull << SPEI_RESERVED2;
        checkSpeech(speech->SetNotifyWin32Event());
        checkSpeech(speech->SetInterest(ends, ends));
        m_notifier = std::make_unique<QWinEventNotifier>(speech->GetNotifyEventHandle());
        connect(m_notifier.get(), &QWinEventNotifier::activated, this, &WindowsSpeechEngine::readEvents);
        m_speech = speech;
    }

    static ComPtr<ISpObjectToken> voiceFor(const SystemSpeech::Utterance &utterance)
    {
        const LCID language = LocaleNameToLCID(utterance.language.toStdWString().c_str(), 0);
        const QString attribute = QStringLiteral("Language=") + QString::number(language, 16);
        const auto tokens = speechTokens(SPCAT_VOICES, attribute.toStdWString().c_str());
        if (tokens.isEmpty())
            throw std::runtime_error("no voice of this system speaks " + utterance.language.toStdString());
        const auto chosen = std::ranges::find_if(
            tokens, [&](const auto &token) { return utterance.voice && voiceOf(*token.Get()) == *utterance.voice; });
        return chosen == tokens.cend() ? tokens.first() : *chosen;
    }

    void readEvents()
    {
        SPEVENT event{};
        while (m_speech->GetEvents(1, &event, nullptr) == S_OK) {
            if (event.ulStreamNum != m_stream || !m_said)
                continue; // cut off before
            m_quiet = true;
            callOnInterface([said = std::exchange(m_said, nullptr)] { said->end(); });
        }
    }

    bool m_hasCom = false;
    ComPtr<ISpVoice> m_speech;
    std::unique_ptr<QWinEventNotifier> m_notifier;
    std::shared_ptr<SystemSpeech::Request> m_said;
    ULONG m_stream = 0;
    std::atomic_bool m_quiet = true;
};

} // namespace

std::unique_ptr<SystemSpeech::Engine> SystemSpeech::Engine::create() { return std::make_unique<WindowsSpeechEngine>(); }
#endif
