#include "platform/sound/output/audio_output.h"

#ifdef Q_OS_LINUX
#include <QAudioDevice>
#include <QAudioSink>
#include <QBuffer>
#include <QMediaDevices>
#include <QTimer>

namespace {

class Loudspeakers : public QObject, public AudioOutput
{
public:
    void play(const Sound &sound, std::function<void(std::exception_ptr)> ended) override
    {
        stop();
        const QAudioDevice device = QMediaDevices::defaultAudioOutput();
        if (device.isNull())
            throw std::runtime_error("this computer has no audio output");
        QAudioFormat format;
        format.setSampleRate(sound.rate);
        format.setChannelCount(sound.channels);
        format.setSampleFormat(QAudioFormat::Int16);

        m_ended = std::move(ended);
        // The output counts a sound as played when it has taken the last of it, up to a buffer too early.
        constexpr qint64 buffer = 100'000;
        m_sink = new QAudioSink(device, format);
        m_samples = new QBuffer(m_sink);
        m_samples->setData(sound.samples + QByteArray(format.bytesForDuration(buffer * 3 / 2), '\0'));
        m_samples->open(QIODevice::ReadOnly);
        connect(m_sink, &QAudioSink::stateChanged, this, &Loudspeakers::look, Qt::QueuedConnection);
        m_sink->setBufferSize(format.bytesForDuration(buffer));
        m_sink->start(m_samples);
        if (m_sink->state() == QAudio::StoppedState) {
            stop();
            throw std::runtime_error("the audio output takes no sound");
        }
    }

    void stop() override
    {
        m_ended = nullptr;
        if (const auto sink = std::exchange(m_sink, nullptr)) {
            sink->disconnect(this);
            sink->reset();
            // PulseAudio may still call it from its own thread, which Qt doesn't prevent.
            QTimer::singleShot(5000, sink, &QObject::deleteLater);
        }
    }

private:
    void look()
    {
        if (!m_sink)
            return;
        if (m_sink->state() == QAudio::IdleState && m_samples->atEnd())
            end(nullptr);
        else if (m_sink->state() == QAudio::StoppedState)
            end("the audio output broke off");
    }

    void end(const char *problem)
    {
        const auto ended = std::exchange(m_ended, nullptr);
        stop();
        if (ended)
            ended(problem ? std::make_exception_ptr(std::runtime_error(problem)) : nullptr);
    }

    QAudioSink *m_sink = nullptr;
    QBuffer *m_samples = nullptr; // the sink's
    std::function<void(std::exception_ptr)> m_ended;
};

} // namespace

extern "C" Q_DECL_EXPORT AudioOutput *newAudioOutput() { return new Loudspeakers; }

extern "C" Q_DECL_EXPORT void listAudioOutputs(QByteArrayList &outputs)
{
    outputs.clear();
    for (const QAudioDevice &device : QMediaDevices::audioOutputs())
        outputs << device.id();
}
#endif
