#include "platform/storage/local_data_folder.h"

#include <QDir>
#include <QStandardPaths>

#ifdef Q_OS_WIN
#include <qt_windows.h>

#include <appmodel.h>

QString packageIdentity()
{
    wchar_t name[64 + 1];            // PACKAGE_FAMILY_NAME_MAX_LENGTH, which some headers lack
    UINT32 length = std::size(name); // with the terminating zero
    return GetCurrentPackageFamilyName(&length, name) == ERROR_SUCCESS ? QString::fromWCharArray(name) : QString();
}
#else
QString packageIdentity() { return {}; }
#endif

QString localDataFolder(const QString &program, const QString &identity)
{
    const QString package = packageIdentity();
    return QDir(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation))
        .filePath(program + u'/' + (package.isEmpty() ? identity : package));
}
