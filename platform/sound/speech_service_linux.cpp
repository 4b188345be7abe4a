#include "platform/sound/speech_service.h"

#ifdef Q_OS_LINUX
#include <QStandardPaths>

#include <csignal>

QString speechServiceAddress()
{
    const QString chosen = qEnvironmentVariable("SPEECHD_ADDRESS"), local = QStringLiteral("unix_socket:");
    if (chosen.startsWith(local))
        return chosen.sliced(local.size());
    return chosen.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) +
                                  QStringLiteral("/speech-dispatcher/speechd.sock")
                            : QString();
}

void surviveEndOfSpeechService()
{
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
}
#endif
