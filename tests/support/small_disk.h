#pragma once
#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <sched.h>
#include <sys/mount.h>

// A file system of two megabytes that can really be full. Only this program, from here on, and those that it starts
// see it. It takes the rights of root: without them there is none.
class SmallDisk
{
public:
    SmallDisk()
        : m_isMounted(unshare(CLONE_NEWNS) == 0 && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                      mount("tmpfs", place(), "tmpfs", 0, "size=2m,mode=700") == 0)
    {}
    ~SmallDisk()
    {
        if (m_isMounted)
            umount2(place(), MNT_DETACH);
    }
    SmallDisk(const SmallDisk &) = delete;
    SmallDisk &operator=(const SmallDisk &) = delete;

    bool isThere() const { return m_isMounted; }
    QString path() const { return m_folder.path(); }

    void fill() const
    {
        QFile file(filling());
        if (!file.open(QIODevice::WriteOnly | QIODevice::Unbuffered))
            return;
        while (file.write(QByteArray(4096, 'x')) > 0) {
        }
    }
    void makeRoom() const { QFile::remove(filling()); }
    // Binds root, too, unlike the rights of files.
    bool setReadOnly(bool on) const { return mount("", place(), nullptr, MS_REMOUNT | (on ? MS_RDONLY : 0), "") == 0; }

private:
    const char *place() const { return m_place.constData(); }
    QString filling() const { return m_folder.filePath(QStringLiteral("filling")); }

    const QTemporaryDir m_folder;
    const QByteArray m_place = QFile::encodeName(m_folder.path());
    const bool m_isMounted;
};
