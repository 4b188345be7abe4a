#include "app/ui/settings/licenses.h"

#include "platform/desktop/assets.h"

#include <QFileInfo>

static QString read(const QString &name)
{
    QFile file(assetPath(QStringLiteral("licenses/") + QFileInfo(name).fileName()));
    if (file.open(QIODevice::ReadOnly))
        return QString::fromUtf8(file.readAll());
    qWarning("%s cannot be read", qPrintable(file.fileName()));
    return {};
}

QVariantList Licenses::components()
{
    QVariantList components;
    for (const QString &line : read(QStringLiteral("index.txt")).split(u'\n', Qt::SkipEmptyParts))
        components.append(QVariantMap{{QStringLiteral("name"), line.section(u'|', 0, 0)},
                                      {QStringLiteral("license"), line.section(u'|', 1, 1)},
                                      {QStringLiteral("file"), line.section(u'|', 2, 2)},
                                      {QStringLiteral("isOfVoices"), line.endsWith(u"|voices")}});
    return components;
}

QString Licenses::text(const QString &file) { return read(file); }
