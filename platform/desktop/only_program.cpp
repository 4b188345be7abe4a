#include "platform/desktop/only_program.h"

#include "platform/desktop/bring_to_front.h"
#include "platform/storage/files.h"

#include <QCryptographicHash>
#include <QDeadlineTimer>
#include <QDir>
#include <QLocalSocket>
#include <QThread>

#ifdef Q_OS_WIN
#include <qt_windows.h>
#else
#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>
#endif

// A lock of the system's, which ends with the process however that ends. The file itself says nothing and stays.
class OnlyProgram::Lock
{
public:
    explicit Lock(const QString &path) : m_path(path) {}
    Lock(const Lock &) = delete;
    Lock &operator=(const Lock &) = delete;

#ifdef Q_OS_WIN
    ~Lock() { CloseHandle(m_file); }
    // False when another process has it; true also when there can be none.
    bool take()
    {
        const QString path = QDir::toNativeSeparators(m_path);
        m_file = CreateFileW(reinterpret_cast<const wchar_t *>(path.utf16()), GENERIC_WRITE, 0, nullptr, OPEN_ALWAYS,
                             FILE_ATTRIBUTE_NORMAL, nullptr);
        return m_file != INVALID_HANDLE_VALUE || GetLastError() != ERROR_SHARING_VIOLATION;
    }

private:
    HANDLE m_file = INVALID_HANDLE_VALUE;
#else
    ~Lock()
    {
        if (m_file >= 0)
            close(m_file);
    }
    // False when another process has it; true also when there can be none.
    bool take()
    {
        if (m_file < 0)
            m_file = open(QFile::encodeName(m_path).constData(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        return m_file < 0 || flock(m_file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
    }

private:
    int m_file = -1;
#endif
    const QString m_path;
};

// Where no other user can be first, as far as the system has such a place.
static QString serverFor(const QString &folder)
{
#ifdef Q_OS_WIN
    const QByteArray path = QFileInfo(folder).canonicalFilePath().toUtf8();
    return QStringLiteral("tamiro-") +
           QString::fromLatin1(QCryptographicHash::hash(path, QCryptographicHash::Sha1).toHex().first(16));
#else
    return QDir(folder).absoluteFilePath(QStringLiteral("running.socket"));
#endif
}

// True when the first program has come to the front, false when there is none, it has ended or time is up.
static bool callTheFirst(const QString &server, const QDeadlineTimer &end)
{
#ifdef Q_OS_WIN
    AllowSetForegroundWindow(ASFW_ANY); // the program that the user has just started may hand this on
#endif
    QLocalSocket socket;
    socket.connectToServer(server);
    return socket.waitForConnected(int(end.remainingTime())) && socket.waitForReadyRead(int(end.remainingTime()));
}

OnlyProgram::OnlyProgram(const QString &folder, std::chrono::milliseconds patience)
    : m_lock(std::make_unique<Lock>(QDir(folder).filePath(QStringLiteral("running.lock"))))
{
    makePrivateFolder(folder);
    const QString server = serverFor(folder);
    const QDeadlineTimer end(patience);
    while (!m_lock->take()) {
        if (callTheFirst(server, end))
            m_other = Other::CameToFront;
        else if (end.hasExpired())
            m_other = Other::DoesNotAnswer;
        if (m_other != Other::None)
            return;
        QThread::msleep(20); // between its lock and its server, at the beginning and at the end
    }
    QLocalServer::removeServer(server); // left by a program that was killed
    m_server.setSocketOptions(QLocalServer::UserAccessOption);
    m_server.listen(server);
}

OnlyProgram::~OnlyProgram() = default;

void OnlyProgram::show(QWindow &window)
{
    QObject::connect(&m_server, &QLocalServer::newConnection, &window, [this, &window] {
        while (QLocalSocket *caller = m_server.nextPendingConnection()) {
            if (!window.isVisible())
                continue; // this program is closing, and the caller waits for its end
            bringToFront(window);
            caller->write("1");
            caller->flush();
        }
    });
    window.show();
}
