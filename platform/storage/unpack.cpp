#include "platform/storage/unpack.h"

#include "platform/storage/files.h"

#include <QDir>

#include <archive.h>
#include <archive_entry.h>

namespace {

using Archive = std::unique_ptr<archive, decltype(&archive_read_free)>;

[[noreturn]] void fail(archive *from)
{
    const char *reason = archive_error_string(from);
    throw std::runtime_error(reason ? reason : "the archive can't be read");
}

// Whether a file of this name lies in the folder that it is unpacked into.
bool staysInside(const QString &name)
{
    return !name.isEmpty() && !QDir::isAbsolutePath(name) && !name.contains(u'\\') && !name.contains(u':') &&
           !name.split(u'/').contains(QStringLiteral(".."));
}

void writeFile(archive *from, const QString &path, const std::stop_token &stop)
{
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly | QIODevice::Truncate | QIODevice::Unbuffered))
        throw std::runtime_error(file.errorString().toStdString());
    QByteArray piece(256 * 1024, Qt::Uninitialized);
    while (true) {
        if (stop.stop_requested())
            throw std::runtime_error("unpacking was stopped");
        const auto size = archive_read_data(from, piece.data(), piece.size());
        if (size < 0)
            fail(from);
        if (size == 0)
            break;
        if (file.write(piece.constData(), size) != size)
            throw std::runtime_error(file.errorString().toStdString());
    }
    syncToDisk(file);
}

} // namespace

void unpack(const QString &path, const QString &folder, const std::stop_token &stop)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw std::runtime_error(file.errorString().toStdString());
    const Archive from(archive_read_new(), &archive_read_free);
    archive_read_support_filter_gzip(from.get());
    archive_read_support_format_tar(from.get());
    if (archive_read_open_fd(from.get(), file.handle(), 256 * 1024) != ARCHIVE_OK)
        fail(from.get());
    archive_entry *entry = nullptr;
    while (true) {
        const int result = archive_read_next_header(from.get(), &entry);
        if (result == ARCHIVE_EOF)
            return;
        if (result < ARCHIVE_WARN) // a warning is about what we leave out
            fail(from.get());
        const QString name = QString::fromUtf8(archive_entry_pathname_utf8(entry));
        const bool isFile = archive_entry_filetype(entry) == AE_IFREG && !archive_entry_hardlink(entry);
        if (isFile && staysInside(name))
            writeFile(from.get(), folder + u'/' + name, stop);
    }
}
