#include "platform/storage/archive/read_archive.h"

#include <archive.h>
#include <archive_entry.h>

#include <memory>
#include <stdexcept>

static void check(archive *from, long long result)
{
    const char *reason = archive_error_string(from);
    if (result < ARCHIVE_WARN) // a warning is about what we leave out
        throw std::runtime_error(reason ? reason : "the archive can't be read");
}

void tamiroReadArchive(int handle, const TakeFile &take)
{
    const std::unique_ptr<archive, decltype(&archive_read_free)> from(archive_read_new(), &archive_read_free);
    archive_read_support_filter_gzip(from.get());
    archive_read_support_format_tar(from.get());
    check(from.get(), archive_read_open_fd(from.get(), handle, 256 * 1024));
    archive_entry *entry = nullptr;
    while (true) {
        const int result = archive_read_next_header(from.get(), &entry);
        if (result == ARCHIVE_EOF)
            return;
        check(from.get(), result);
        if (archive_entry_filetype(entry) != AE_IFREG || archive_entry_hardlink(entry))
            continue;
        take(QString::fromUtf8(archive_entry_pathname_utf8(entry)), [&from] {
            QByteArray piece(256 * 1024, Qt::Uninitialized);
            const auto size = archive_read_data(from.get(), piece.data(), piece.size());
            check(from.get(), size);
            piece.truncate(size);
            return piece;
        });
    }
}
