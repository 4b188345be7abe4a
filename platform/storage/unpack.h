#pragma once
#include <QString>

// Unpacks the regular files of an archive into a folder, and nothing outside of it. This takes time: it belongs on a
// worker thread. Throws when the archive is damaged or a file can't be written; what was unpacked so far stays.
void unpack(const QString &archive, const QString &folder);
