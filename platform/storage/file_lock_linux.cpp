#include "platform/storage/file_lock.h"

#ifndef Q_OS_WIN
#include <QFile>

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

// Not fcntl: its locks vanish as soon as anything in the process closes the same file.
FileLock::FileLock(const QString &path)
    : m_file(open(QFile::encodeName(path).constData(), O_RDWR | O_CREAT | O_CLOEXEC, 0600))
{
    if (m_file >= 0 && flock(int(m_file), LOCK_EX | LOCK_NB) == 0)
        m_state = State::Held;
    else if (errno == EWOULDBLOCK)
        m_state = State::HeldByAnother;
}

FileLock::~FileLock()
{
    if (m_file >= 0)
        close(int(m_file));
}
#endif
