#include "app/ui/settings/licenses.h"

#include "platform/desktop/assets.h"

#include <QFileInfo>

static QString read(const QString &name)
{
    QFile file(assetPath(u"licenses/"_s + QFileInfo(name).fileName()));
    if (file.open(QIODevice::ReadOnly))
        return QString::fromUtf8(file.readAll());
    qWarning("%s cannot be read", qPrintable(file.fileName()));
    return {};
}

QVariantList Licenses::components()
{
    QVariantList components;
    for (const QString &line : read(u"index.txt"_s).split(u'\n', Qt::SkipEmptyParts))
        components.append(QVariantMap{{u"name"_s, line.section(u'|', 0, 0)},
                                      {u"license"_s, line.section(u'|', 1, 1)},
                                      {u"file"_s, line.section(u'|', 2, 2)},
                                      {u"isOfVoices"_s, line.endsWith(u"|voices")}});
    return components;
}

QString Licenses::text(const QString &file) { return read(file); }
