#include "platform/desktop/assets.h"

#include <QCoreApplication>
#include <QDir>

QString folderBesideProgram(const QString &name)
{
    QDir folder(QCoreApplication::applicationDirPath());
    while (!folder.exists(name)) {
        if (!folder.cdUp() || folder.isRoot())
            return {};
    }
    return folder.filePath(name);
}

static QString dataFolder()
{
    const QString folder = folderBesideProgram(u"data"_s);
    if (folder.isEmpty())
        qFatal("The folder \"data\" is missing beside %s", qPrintable(QCoreApplication::applicationFilePath()));
    return folder;
}

QString assetPath(const QString &name)
{
    static const QString folder = dataFolder();
    return folder + QLatin1Char('/') + name;
}
