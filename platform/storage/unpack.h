#pragma once
#include <QString>

#include <stop_token>

// Unpacks the regular files of an archive into a folder, and nothing outside of it. This takes time: it belongs on a
// worker thread. Throws when the archive is damaged, a file can't be written or `stop` is asked for; what was unpacked
// so far stays.
void unpack(const QString &archive, const QString &folder, const std::stop_token &stop);
