#include "platform/desktop/system_speech.h"

#include "platform/async/time_limit.h"

#include <QCoreApplication>
#include <QLocale>
#include <QTextToSpeech>
#include <QThread>

using namespace std::chrono_literals;

class SystemSpeech::Voices : public QObject
{
public:
    void speak(const QString &text, const QLocale &language)
    {
        if (!m_speech)
            m_speech = new QTextToSpeech(this);
        const QList<QLocale> known = m_speech->availableLocales();
        if (std::ranges::find(known, language.language(), &QLocale::language) == known.cend())
            throw std::runtime_error("no voice of this system speaks " + language.bcp47Name().toStdString());
        m_speech->stop();
        m_speech->setLocale(language);
        m_speech->say(text);
        if (m_speech->state() == QTextToSpeech::Error)
            throw std::runtime_error("the system could not speak");
    }

private:
    QTextToSpeech *m_speech = nullptr;
};

SystemSpeech::SystemSpeech() : m_thread(new QThread), m_voices(new Voices)
{
    m_voices->moveToThread(m_thread);
    m_thread->start();
}

SystemSpeech::~SystemSpeech()
{
    m_voices->deleteLater();
    m_thread->quit();
    // A speech service that hangs must not keep the program from ending: then the thread ends with the process.
    if (m_thread->wait(1000))
        delete m_thread;
}

Task<> SystemSpeech::speak(const QString &text, const QString &language)
{
    const Completer<> completer;
    QMetaObject::invokeMethod(m_voices, [voices = m_voices, text, locale = QLocale(language), completer] {
        std::exception_ptr failure;
        try {
            voices->speak(text, locale);
        } catch (...) {
            failure = std::current_exception();
        }
        QMetaObject::invokeMethod(
            qApp, [completer, failure] { failure ? completer.fail(failure) : completer.complete(); },
            Qt::QueuedConnection);
    });
    return withTimeLimit(completer.task(), 15s);
}
