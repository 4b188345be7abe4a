#include "platform/storage/files.h"

#include <filesystem>
#include <system_error>

#ifdef Q_OS_WIN
#include <io.h>
static int sync(int handle) { return _commit(handle); }
#else
#include <unistd.h>
static int sync(int handle) { return fsync(handle); }
#endif

void syncToDisk(QFile &file)
{
    if (!file.flush())
        throw std::runtime_error(file.errorString().toStdString());
    if (sync(file.handle()) != 0)
        throw std::system_error(errno, std::generic_category(), "sync");
}

static std::filesystem::path pathOf(const QString &path) { return path.toStdU16String(); }

void moveTo(const QString &from, const QString &to) { std::filesystem::rename(pathOf(from), pathOf(to)); }

void deleteAll(const QString &path) { std::filesystem::remove_all(pathOf(path)); }
