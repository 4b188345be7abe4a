#include "platform/storage/unpack.h"

#include "platform/desktop/program_library.h"
#include "platform/storage/archive/read_archive.h"
#include "platform/storage/files.h"

#include <QDir>

// Whether a file of this name lies in the folder that it is unpacked into.
static bool staysInside(const QString &name)
{
    return !name.isEmpty() && !QDir::isAbsolutePath(name) && !name.contains(u'\\') && !name.contains(u':') &&
           !name.split(u'/').contains(u".."_s);
}

static void writeFile(const QString &path, const NextPiece &next, const std::stop_token &stop)
{
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly | QIODevice::Truncate | QIODevice::Unbuffered))
        throw std::runtime_error(file.errorString().toStdString());
    for (QByteArray piece = next(); !piece.isEmpty(); piece = next()) {
        if (stop.stop_requested())
            throw std::runtime_error("unpacking was stopped");
        writeAll(file, piece);
    }
    syncToDisk(file);
}

void unpack(const QString &archive, const QString &folder, const std::stop_token &stop)
{
    QFile file(archive);
    if (!file.open(QIODevice::ReadOnly))
        throw std::runtime_error(file.errorString().toStdString());
    const ProgramLibrary library(programLibraryPath(u"tamiro_archive"_s));
    decltype(tamiroReadArchive) *const read = library.function("tamiroReadArchive");
    read(file.handle(), [&](const QString &name, const NextPiece &next) {
        if (staysInside(name))
            writeFile(folder + u'/' + name, next, stop);
    });
}
