#pragma once
#include <QByteArray>
#include <QString>

#include <functional>

// The part of unpacking that needs libarchive; see unpack.cpp.
using NextPiece = std::function<QByteArray()>; // empty at the end of the file
using TakeFile = std::function<void(const QString &name, const NextPiece &next)>;

extern "C" Q_DECL_EXPORT void tamiroReadArchive(int handle, const TakeFile &take);
