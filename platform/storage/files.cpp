#include "platform/storage/files.h"

#include <QDir>
#include <QSaveFile>

#include <cstring>
#include <filesystem>

#ifdef Q_OS_WIN
#include <io.h>
static int sync(int handle) { return _commit(handle); }
#else
#include <unistd.h>
static int sync(int handle) { return fsync(handle); }
#endif

QByteArray readFile(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw std::runtime_error(file.errorString().toStdString());
    const QByteArray content = file.readAll();
    if (file.error() != QFileDevice::NoError)
        throw std::runtime_error(file.errorString().toStdString());
    return content;
}

// A disk that gets full takes a part, and gives the reason only with the rest.
void writeAll(QFileDevice &file, const QByteArray &content)
{
    for (qint64 done = 0; done < content.size();) {
        const qint64 written = file.write(content.constData() + done, content.size() - done);
        if (written <= 0)
            throw DiskFailure(file.errorString());
        done += written;
    }
}

void saveFile(const QString &path, const QByteArray &content)
{
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly))
        throw std::runtime_error(file.errorString().toStdString());
    writeAll(file, content);
    if (!file.commit())
        throw DiskFailure(file.errorString());
}

void syncToDisk(QFile &file)
{
    if (!file.flush())
        throw DiskFailure(file.errorString());
    if (sync(file.handle()) != 0)
        throw DiskFailure(QString::fromLocal8Bit(std::strerror(errno))); // qt_error_string wants Windows' own
}

static std::filesystem::path pathOf(const QString &path) { return path.toStdU16String(); }

void moveTo(const QString &from, const QString &to) { std::filesystem::rename(pathOf(from), pathOf(to)); }

// On Windows the user's folders keep them out by themselves.
void makePrivateFolder(const QString &path)
{
    if (QDir().mkpath(path))
        QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

void deleteAll(const QString &path) { std::filesystem::remove_all(pathOf(path)); }
