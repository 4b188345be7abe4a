#include "platform/desktop/assets.h"

#include <QCoreApplication>
#include <QDir>

// Installed, the folder "data" lies beside the program; in a build folder it lies above all programs and tests.
static QString dataFolder()
{
    QDir folder(QCoreApplication::applicationDirPath());
    while (!folder.exists(QStringLiteral("data"))) {
        if (!folder.cdUp() || folder.isRoot())
            qFatal("The folder \"data\" is missing beside %s", qPrintable(QCoreApplication::applicationFilePath()));
    }
    return folder.filePath(QStringLiteral("data"));
}

QString assetPath(const QString &name)
{
    static const QString folder = dataFolder();
    return folder + QLatin1Char('/') + name;
}
