#include "platform/sound/speech_service.h"

#ifdef Q_OS_LINUX
#include <QDir>
#include <QLocalSocket>
#include <QStandardPaths>

#include <csignal>

// Without a folder for sockets, as outside of a desktop session, both services use one of their own.
static QString folderOf(const QString &service, const QString &otherFolder)
{
    const QString session = qEnvironmentVariable("XDG_RUNTIME_DIR");
    return session.isEmpty() ? otherFolder : session + u'/' + service;
}

static QString speechFolder()
{
    const QString caches = QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation);
    return folderOf(QStringLiteral("speech-dispatcher"), caches + QStringLiteral("/speech-dispatcher"));
}

static QString soundFolder()
{
    const QDir settings(QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) +
                        QStringLiteral("/pulse"));
    const QStringList ownFolders = settings.entryList({QStringLiteral("*-runtime")}, QDir::Dirs);
    return folderOf(QStringLiteral("pulse"), settings.filePath(ownFolders.value(0)));
}

QString speechServiceAddress()
{
    const QString chosen = qEnvironmentVariable("SPEECHD_ADDRESS"), local = QStringLiteral("unix_socket:");
    if (chosen.startsWith(local))
        return chosen.sliced(local.size());
    return chosen.isEmpty() ? speechFolder() + QStringLiteral("/speechd.sock") : QString();
}

// It plays through a sound server or, where none runs, through the sound card.
bool hasAudioOutputForSpeech()
{
    const QString chosen = qEnvironmentVariable("PULSE_SERVER"), local = QStringLiteral("unix:");
    if (!chosen.isEmpty() && !chosen.startsWith(local))
        return true; // on another machine, or one of several
    QLocalSocket server;
    server.connectToServer(chosen.isEmpty() ? soundFolder() + QStringLiteral("/native") : chosen.sliced(local.size()));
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
