#include "platform/sound/speech_service.h"

#ifdef Q_OS_LINUX
#include <QDir>
#include <QLocalSocket>
#include <QStandardPaths>

#include <csignal>

static QString runtimeFile(const QString &path)
{
    return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + path;
}

QString speechServiceAddress()
{
    const QString chosen = qEnvironmentVariable("SPEECHD_ADDRESS"), local = QStringLiteral("unix_socket:");
    if (chosen.startsWith(local))
        return chosen.sliced(local.size());
    return chosen.isEmpty() ? runtimeFile(QStringLiteral("/speech-dispatcher/speechd.sock")) : QString();
}

// It plays through a sound server or, where none runs, through the sound card.
bool hasAudioOutputForSpeech()
{
    const QString chosen = qEnvironmentVariable("PULSE_SERVER"), local = QStringLiteral("unix:");
    if (!chosen.isEmpty() && !chosen.startsWith(local))
        return true; // on another machine, or one of several
    QLocalSocket server;
    server.connectToServer(chosen.isEmpty() ? runtimeFile(QStringLiteral("/pulse/native"))
                                            : chosen.sliced(local.size()));
    return server.waitForConnected(1000) ||
           !QDir(QStringLiteral("/dev/snd")).entryList({QStringLiteral("pcm*p")}, QDir::System).isEmpty();
}

void surviveEndOfSpeechService()
{
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
}
#endif
