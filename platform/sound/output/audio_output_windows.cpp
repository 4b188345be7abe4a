#include "platform/sound/output/audio_output.h"

#ifdef Q_OS_WIN
#include <QWinEventNotifier>

#include <qt_windows.h>

#include <mmsystem.h>

#include <memory>
#include <stdexcept>

namespace {

class Loudspeakers : public AudioOutput
{
public:
    Loudspeakers() : m_news(CreateEventW(nullptr, FALSE, FALSE, nullptr)), m_notifier(m_news)
    {
        QObject::connect(&m_notifier, &QWinEventNotifier::activated, [this] { look(); });
    }
    ~Loudspeakers() override
    {
        stop();
        m_notifier.setEnabled(false);
        CloseHandle(m_news);
    }

    void play(const Sound &sound, std::function<void(std::exception_ptr)> ended) override
    {
        stop();
        const auto frame = WORD(2 * sound.channels);
        const WAVEFORMATEX format{.wFormatTag = WAVE_FORMAT_PCM,
                                  .nChannels = WORD(sound.channels),
                                  .nSamplesPerSec = DWORD(sound.rate),
                                  .nAvgBytesPerSec = DWORD(sound.rate * frame),
                                  .nBlockAlign = frame,
                                  .wBitsPerSample = 16};
        if (waveOutOpen(&m_output, WAVE_MAPPER, &format, DWORD_PTR(m_news), 0, CALLBACK_EVENT) != MMSYSERR_NOERROR) {
            m_output = nullptr;
            throw std::runtime_error("this computer has no audio output");
        }
        m_samples = sound.samples;
        m_header = {.lpData = m_samples.data(), .dwBufferLength = DWORD(m_samples.size())};
        if (waveOutPrepareHeader(m_output, &m_header, sizeof(m_header)) != MMSYSERR_NOERROR ||
            waveOutWrite(m_output, &m_header, sizeof(m_header)) != MMSYSERR_NOERROR) {
            stop();
            throw std::runtime_error("the audio output takes no sound");
        }
        m_ended = std::move(ended);
    }

    void stop() override
    {
        m_ended = nullptr;
        if (const HWAVEOUT output = std::exchange(m_output, nullptr)) {
            waveOutReset(output);
            waveOutUnprepareHeader(output, &m_header, sizeof(m_header));
            waveOutClose(output);
        }
    }

private:
    void look()
    {
        if (!m_ended || !(m_header.dwFlags & WHDR_DONE))
            return;
        const auto ended = std::exchange(m_ended, nullptr);
        stop();
        ended(nullptr);
    }

    const HANDLE m_news;
    QWinEventNotifier m_notifier;
    HWAVEOUT m_output = nullptr;
    WAVEHDR m_header{};
    QByteArray m_samples;
    std::function<void(std::exception_ptr)> m_ended;
};

} // namespace

extern "C" Q_DECL_EXPORT AudioOutput *newAudioOutput() { return new Loudspeakers; }

extern "C" Q_DECL_EXPORT void listAudioOutputs(QByteArrayList &outputs)
{
    outputs.clear();
    for (UINT id = 0; id < waveOutGetNumDevs(); ++id) {
        WAVEOUTCAPSW output;
        if (waveOutGetDevCapsW(id, &output, sizeof(output)) == MMSYSERR_NOERROR)
            outputs << QString::fromWCharArray(output.szPname).toUtf8();
    }
}
#endif
