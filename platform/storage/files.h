#pragma once
#include <QFile>

#include <stdexcept>

// For files that must be whole or absent, whenever the program or the machine ends. All of this waits for the disk: it
// belongs on a worker thread. Failures are thrown.

// The disk doesn't take what is written: mostly because it is full.
struct DiskFailure : std::runtime_error
{
    explicit DiskFailure(const QString &reason) : std::runtime_error(reason.toStdString()) {}
};

// The absolute path as Windows' own functions take it when it has more than 260 characters. Qt does so by itself.
QString longWindowsPath(const QString &path);

QByteArray readFile(const QString &path);

void writeAll(QFileDevice &file, const QByteArray &content);

// Writes a whole file, or leaves what was there.
void saveFile(const QString &path, const QByteArray &content);

// Has the disk keep what was written so far.
void syncToDisk(QFileDevice &file);

// Gives a file or a folder its final name. It replaces a file of that name, but no folder.
void moveTo(const QString &from, const QString &to);

// Makes a folder of the program's own, if there is none, and keeps the machine's other users out of it.
void makePrivateFolder(const QString &path);

// Deletes a file, or a folder with everything in it. What isn't there is no failure.
void deleteAll(const QString &path);
